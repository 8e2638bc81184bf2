/*
 * Uploads one picked file into personal storage and hands its id, name, size and type to the
 * parent. The visible button clicks a hidden file input, whose change event starts the work: first
 * the space is checked, then the file is sent. Leaving the component aborts a running upload.
 */
import { Upload } from 'lucide-react';
import { type ChangeEvent, useEffect, useRef, useState } from 'react';
import { formatFileSize } from '#core/files/file-size.ts';
import { isGuestPreview, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { Button } from '#core/kit/Button.tsx';
import { isAbortError, messageOf } from '#core/request/errors.ts';
import { toastError, toastSuccess } from '#core/toasts.tsx';
import { useLatest } from '#core/use-latest.ts';
import { preflightCoursewareUpload, uploadCoursewareFile } from '#shell/personal/courseware/courseware-client.ts';
import type { ObservationAttachment } from '../../model/observation-log.ts';

const OFFERED = 'image/*,.pdf,.ppt,.pptx,.doc,.docx,.xls,.xlsx,.txt,.zip';

/** Puts a file into the teacher's personal storage, where it stays: only this browser knows that a note needs it. */
export function AttachButton({ onAttached }: { onAttached: (attachment: ObservationAttachment) => void }) {
  const picker = useRef<HTMLInputElement>(null);
  const [isUploading, setUploading] = useState(false);
  const attach = useLatest(onAttached); // typing goes on meanwhile
  const leaving = useRef<AbortController>(null);
  // The ref is read at unmount, so this reaches the controller of the latest upload, or none if
  // nothing was started.
  useEffect(() => () => leaving.current?.abort(), []);

  async function upload({ target }: ChangeEvent<HTMLInputElement>) {
    // The file has to be taken out first, since resetting the input below empties its list.
    const [file] = target.files ?? [];
    target.value = ''; // so that the same file can be picked again
    if (!file || file.size === 0 || isUploading) return;
    if (isGuestPreview()) return requestGuestLogin();
    leaving.current = new AbortController();
    const { signal } = leaving.current;
    setUploading(true);
    try {
      const { allowed, quota } = await preflightCoursewareUpload(file.size);
      if (!allowed) {
        // With a 5 MB file and 2 MB left, 3 MB are missing. An unknown quota counts as nothing
        // left, and the result never drops below zero.
        const missing = Math.max(0, file.size - (quota?.remainingBytes ?? 0));
        toastError(`个人空间不足，还需要 ${formatFileSize(missing)}`);
        return;
      }
      const { id, name, size, mimeType } = (await uploadCoursewareFile(file, { keepFor: 'NOTE', signal })).file;
      attach({ id, name, size, mimeType });
      toastSuccess('附件已上传并计入个人空间');
    } catch (error) {
      // An abort comes from leaving, not from a failure, so it raises no toast.
      if (!isAbortError(error)) toastError(messageOf(error, '附件上传失败，请稍后重试'));
    } finally {
      setUploading(false);
    }
  }

  return (
    <>
      <Button
        variant="secondary"
        size="sm"
        loading={isUploading}
        loadingText="上传中…"
        onClick={() => picker.current?.click()}
      >
        <Upload />
        添加附件
      </Button>
      <input ref={picker} type="file" hidden aria-label="选择附件" accept={OFFERED} onChange={upload} />
    </>
  );
}
