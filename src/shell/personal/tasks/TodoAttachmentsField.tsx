/*
 * Uploads files one at a time and lists those that the task has. The list belongs to the caller:
 * adding and removing both call onChange with a new array. The visible button clicks a hidden file
 * input, whose change event runs addFile; that either refuses the file with a message or uploads
 * it and appends the result. Removing only takes the entry off the list and asks nothing of the
 * service.
 */
import { Download, FileText, Paperclip, Upload, X } from 'lucide-react';
import { type ChangeEvent, useEffect, useRef } from 'react';
import { formatFileSize } from '#core/files/file-size.ts';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { coursewareFileMaxBytes } from '../courseware/courseware.ts';
import {
  coursewareErrorMessage,
  downloadCoursewareFile,
  uploadCoursewareFile,
} from '../courseware/courseware-client.ts';
import { type TaskAttachment, todoAttachmentMax } from './personal-task.ts';

/** Files of a task. They lie in the teacher's courseware space, from where they are taken here one by one. Leaving ends an upload. */
export function TodoAttachmentsField({
  attachments,
  onChange,
  onUploadingChange,
  disabled = false,
}: {
  attachments: TaskAttachment[];
  onChange: (attachments: TaskAttachment[]) => void;
  /**
   * Called with true when an upload starts and with false however it ends, so that the parent can
   * hold back its save meanwhile.
   */
  onUploadingChange: (uploading: boolean) => void;
  disabled?: boolean;
}) {
  const picker = useRef<HTMLInputElement>(null);
  const { isSaving: uploading, message, setMessage, save } = useSaving({ wordsFor: coursewareErrorMessage });
  // A ref because the cleanup below is created once, on mount, and must still reach the controller
  // of the latest upload. State would leave it with the value of the first render.
  const upload = useRef<AbortController>(null);
  // Runs its cleanup on unmount only. Before the first upload there is nothing to abort, and
  // aborting a finished one has no effect.
  useEffect(() => () => upload.current?.abort(), []);
  const isFull = attachments.length >= todoAttachmentMax;

  function addFile({ target }: ChangeEvent<HTMLInputElement>) {
    // Taken before the input is cleared, since clearing empties its file list too. Only the first
    // file counts; a cancelled choice gives undefined and ends below.
    const [picked] = target.files ?? [];
    target.value = ''; // so that the same file can be picked again
    if (!picked || uploading) return;
    // The first reason that applies wins: with a full list, an empty file is refused for the count
    // and not for its size. The size in the text is written out by hand, so it has to change
    // together with coursewareFileMaxBytes.
    const refusal =
      (isFull && `最多添加 ${todoAttachmentMax} 个附件。`) ||
      ((picked.size === 0 || picked.size > coursewareFileMaxBytes) && '单个附件需大于 0 且不超过 200 MB。') ||
      '';
    // Also runs with an empty refusal, which wipes the message of an earlier attempt.
    setMessage(refusal);
    if (refusal) return;
    void save(async () => {
      // A new controller for each upload, as an aborted one stays aborted. The check on uploading
      // above keeps a second upload from replacing one that is still running.
      upload.current = new AbortController();
      const { signal } = upload.current;
      onUploadingChange(true);
      try {
        // As long as the todo is a draft, the service doesn't know that it needs the file.
        const { id, name, mimeType, size } = (await uploadCoursewareFile(picked, { keepFor: 'TODO', signal })).file;
        // The list is the one from when the file was picked; the remove buttons are off during an
        // upload, so it doesn't change here in between. An id already listed is not added again,
        // because ids serve as React keys and removal filters by them.
        if (!attachments.some((attachment) => attachment.id === id))
          onChange([...attachments, { id, name, mimeType, size }]);
      } finally {
        // In finally, so that a failed or aborted upload also reports its end. Otherwise the
        // parent would go on waiting and keep its save button disabled.
        onUploadingChange(false);
      }
    }, '附件上传失败，请稍后重试');
  }

  return (
    <div className="flex flex-col gap-2">
      <div className="flex items-center justify-between gap-2">
        <span className="flex items-center gap-1 text-small">
          <Paperclip className="size-3.5 text-ink-3" />
          附件
          {attachments.length > 0 ? (
            <span className="text-ink-3">
              {attachments.length}/{todoAttachmentMax}
            </span>
          ) : null}
        </span>
        <Button
          variant="secondary"
          size="sm"
          disabled={disabled || isFull}
          loading={uploading}
          loadingText="上传中…"
          onClick={() => picker.current?.click()}
        >
          <Upload />
          添加附件
        </Button>
        <input
          ref={picker}
          type="file"
          hidden
          aria-label="选择附件"
          disabled={disabled || uploading || isFull}
          onChange={addFile}
        />
      </div>
      {attachments.length > 0 ? (
        <ul aria-label="已添加附件" className="flex flex-wrap gap-2">
          {attachments.map(({ id, name, size }) => (
            <li
              key={id}
              className="flex max-w-full items-center gap-1 rounded-control border border-line pl-2 text-note"
            >
              <FileText className="size-3.5 text-ink-3" />
              <span data-tooltip={name} className="max-w-45 truncate text-ink">
                {name}
              </span>
              <span className="text-ink-3">{formatFileSize(size)}</span>
              <IconButton label={`下载附件：${name}`} size="icon-sm" onClick={() => downloadCoursewareFile(id, name)}>
                <Download className="size-3.5" />
              </IconButton>
              <IconButton
                once
                label={`移除附件：${name}`}
                size="icon-sm"
                disabled={disabled || uploading}
                onClick={() => onChange(attachments.filter((attachment) => attachment.id !== id))}
              >
                <X className="size-3.5" />
              </IconButton>
            </li>
          ))}
        </ul>
      ) : null}
      {message ? (
        <p role="alert" className="text-bad text-note">
          {message}
        </p>
      ) : null}
      <p className="text-ink-3 text-note">附件使用个人存储空间，单个文件最大 200 MB。</p>
    </div>
  );
}
