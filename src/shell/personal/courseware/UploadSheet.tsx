/*
 * Gathers the ways into the account space: shares waiting on the phone, files picked or dropped,
 * and text. Picked and dropped files both end in `uploadFiles`, which gets `readCourseware` along
 * to refresh the list. The names of running uploads come back through a hook of the same module,
 * so this component keeps no list of its own. Its own state is just whether something is being
 * dragged over the area.
 */
import { CloudUpload } from 'lucide-react';
import { useRef, useState } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { Spinner } from '#core/kit/Spinner.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { coursewareRetentionDays } from './courseware.ts';
import { uploadFiles, useUploadsOnTheirWay } from './courseware-uploads.ts';
import { PendingShares } from './PendingShares.tsx';
import { TextComposer } from './TextComposer.tsx';
import { useReadCourseware } from './use-courseware.ts';

/**
 * Filters only what the file dialog offers. Dropped files don't pass through it, nor do pasted
 * ones.
 */
const OFFERED = '.ppt,.pptx,.pdf,.doc,.docx,.xls,.xlsx,.jpg,.jpeg,.png,.webp,.gif,.svg,.mp4,.mov,.m4a,.mp3';

export function UploadSheet() {
  return (
    <Sheet>
      <SheetHead title="上传到账号空间" description="同一账号的其他设备会自动看到这里的文件。">
        <StatusBadge tone="success">同账号同步</StatusBadge>
      </SheetHead>
      <PendingShares />
      <div className="px-5 pt-1 pb-4 max-md:px-4">
        <UploadArea />
      </div>
      <SheetPart>
        <TextComposer />
      </SheetPart>
      <SheetPart className="py-3 text-ink-3 text-note">
        文件默认保留 {coursewareRetentionDays} 天；文本保留 7 天。文件可从当前时间重新续期 {coursewareRetentionDays}{' '}
        天。
      </SheetPart>
    </Sheet>
  );
}

function UploadArea() {
  // The input is hidden, so the visible button opens the file dialog by clicking it through this
  // ref.
  const picker = useRef<HTMLInputElement>(null);
  // The children of the button ignore the pointer (`*:pointer-events-none`); otherwise moving
  // across the icon or a text would fire `dragleave` and make the highlight flicker.
  const [isOver, setOver] = useState(false);
  const readCourseware = useReadCourseware();
  // Takes the values, one for each upload, so two files of the same name are counted and named
  // twice.
  const names = [...useUploadsOnTheirWay().values()];

  return (
    <>
      <input
        ref={picker}
        type="file"
        hidden
        multiple
        accept={OFFERED}
        aria-label="选择文件"
        onChange={({ target }) => {
          // The spread copies the files into an array before the next line empties the input,
          // which would empty its live list too.
          uploadFiles([...(target.files ?? [])], readCourseware);
          target.value = ''; // the same file can be picked again
        }}
      />
      <button
        type="button"
        onClick={() => picker.current?.click()}
        onDragOver={(event) => {
          event.preventDefault(); // without this the browser opens the file in place of the page
          setOver(true);
        }}
        onDragLeave={() => setOver(false)}
        onDrop={(event) => {
          // Like on dragging over, the browser's own handling of the file has to be stopped here.
          event.preventDefault();
          // A drop fires no `dragleave`, so the highlight has to be taken back here.
          setOver(false);
          // Dragged text or other content without files gives an empty array.
          uploadFiles([...event.dataTransfer.files], readCourseware);
        }}
        className={classNames(
          'flex w-full flex-col items-center gap-0.5 rounded-sheet border border-dashed px-4 py-7 text-center transition-colors *:pointer-events-none',
          isOver
            ? 'border-primary bg-primary-soft'
            : 'border-line-strong bg-sunken/55 hover:border-field hover:bg-sunken',
        )}
      >
        <CloudUpload className="mb-1.5 size-7 text-primary" />
        <span className="font-semibold text-ink text-lead">拖拽文件到这里</span>
        <span className="text-small">或点击选择文件</span>
        <span className="mt-1.5 text-ink-3 text-note">支持 PPT、PDF、Word、表格、图片、音视频；单个文件最大 200MB</span>
      </button>
      {names.length > 0 ? (
        <div role="status" className="mt-3 flex items-start gap-2 text-small">
          <Spinner className="mt-0.5 size-4 shrink-0 text-primary" />
          <p className="min-w-0 break-words">
            正在上传 {names.length} 个文件：{names.join('、')}
          </p>
        </div>
      ) : null}
    </>
  );
}
