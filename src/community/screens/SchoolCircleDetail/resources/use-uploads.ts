/*
 * Uploads a batch of files to one resource, with progress, cancelling and a warning on leaving the
 * page. uploadAll sets the progress and calls upload for each file, which registers its own
 * AbortController as the current one. Cancel and unmount both abort through that ref.
 */
import { useEffect, useRef, useState } from 'react';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import { createUploadKeys, uploadIdentity } from '../../../client/upload-keys.ts';
import { uploadCircleResourceFile } from '../../../client/upload-resource-file.ts';
import type { CircleResourceFile } from '../../../contract/circle-resources.ts';

/** Files go one after the other; the first that fails ends the run. */
export function useUploads(circleId: string) {
  /** Of the file under way, from 0 to 1. */
  const [progress, setProgress] = useState<number | null>(null);
  // The function itself is passed, so React calls it once per mount and the keys last across runs.
  const [keys] = useState(createUploadKeys);
  const current = useRef<AbortController>(undefined);
  useEffect(() => () => current.current?.abort(), []);
  useUnsavedWork(progress !== null, '附件正在上传，离开页面会中断上传。是否继续？');

  async function upload(resourceId: string, file: File) {
    const identity = uploadIdentity(circleId, resourceId, file);
    const cancelling = new AbortController();
    current.current = cancelling;
    const stored = await uploadCircleResourceFile(circleId, resourceId, file, {
      idempotencyKey: keys.keyFor(identity),
      signal: cancelling.signal,
      onProgress: setProgress,
    });
    // Reached only after success: a failed or cancelled upload does not have its key forgotten.
    keys.forget(identity);
    return stored as CircleResourceFile;
  }

  // onStored runs right after each file. If the second of three fails, it has been called once,
  // the third is never started and the error reaches the caller.
  async function uploadAll(
    resourceId: string,
    files: File[],
    onStored?: (file: File, stored: CircleResourceFile) => void,
  ) {
    try {
      for (const file of files) {
        setProgress(0);
        const stored = await upload(resourceId, file);
        onStored?.(file, stored);
      }
    } finally {
      // Runs after failure and cancelling too; otherwise the warning on leaving would stay on.
      setProgress(null);
      current.current = undefined;
    }
  }

  return { progress, uploadAll, cancel: () => current.current?.abort() };
}

export type Uploads = ReturnType<typeof useUploads>;
