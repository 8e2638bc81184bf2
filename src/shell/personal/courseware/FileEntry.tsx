/*
 * Renders one stored file as a row: a picture, its name with size and times, and its actions.
 * Downloading is handled here, whereas renewing, deleting and marking as favourite are handed to
 * the list through callbacks. `keptFor` decides between two forms: a kept file shows why it is
 * kept, another its expiry and a button to renew it. `FilePicture` tries the image itself and
 * falls back to an icon.
 */
import { Clapperboard, Download, FileText, Image, type LucideIcon, Presentation, RotateCw, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { transferSize } from '#core/files/file-size.ts';
import { IconButton } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Dialog } from '#core/kit/Dialog.tsx';
import { momentText } from '#core/time/moment-text.ts';
import { toastInfo, toastWarning } from '#core/toasts.tsx';
import type { CoursewareFile } from './courseware.ts';
import { coursewareErrorMessage, coursewareFileContentUrl, downloadCoursewareFile } from './courseware-client.ts';
import { type CoursewareFileKind, expiryLabel, fileKindOf, keptLabels } from './courseware-entries.ts';
import { FavouriteButton } from './FavouriteButton.tsx';

/**
 * The `Record` type demands a tile for each kind, so a new kind won't compile without one. `image`
 * needs its tile too, for pictures that can't be loaded.
 */
const tiles: Record<CoursewareFileKind, [Icon: LucideIcon, look: string]> = {
  image: [Image, 'bg-info-soft text-info'],
  media: [Clapperboard, 'bg-primary-soft text-primary'],
  presentation: [Presentation, 'bg-warn-soft text-warn'],
  pdf: [FileText, 'bg-bad-soft text-bad'],
  other: [FileText, 'bg-primary-soft text-primary'],
};

export function FileEntry({
  file: { id, name, size, createdAt, expiresAt, keptFor },
  isBusy,
  isFavourite,
  onFavourite,
  onRenew,
  onDelete,
}: {
  file: CoursewareFile;
  /**
   * Disables renewing only; the other actions of the row stay usable.
   */
  isBusy: boolean;
  isFavourite: boolean;
  onFavourite: (isFavourite: boolean) => void;
  onRenew: () => void;
  onDelete: () => void;
}) {
  // `downloadCoursewareFile` clicks a link and returns at once, so the toast can only speak of a
  // start. The `catch` sees what is thrown while starting, not a transfer that breaks off later.
  function download() {
    try {
      downloadCoursewareFile(id, name);
      toastInfo(`${name} 下载已开始`);
    } catch (error) {
      toastWarning(coursewareErrorMessage(error, '课件下载失败，请稍后重试'));
    }
  }

  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
      <FilePicture id={id} name={name} />
      <div className="min-w-0 flex-1 basis-40">
        <p className="font-semibold text-ink wrap-anywhere">{name}</p>
        <p className="text-ink-3 text-note">
          {transferSize(size)} · {momentText(createdAt)} · {keptFor ? keptLabels[keptFor] : expiryLabel(expiresAt)}
        </p>
      </div>
      <div className="-mr-2 ml-auto flex">
        {!keptFor && (
          <IconButton label={`续期 ${name}`} data-tooltip="续期" disabled={isBusy} onClick={onRenew}>
            <RotateCw />
          </IconButton>
        )}
        <IconButton label={`下载 ${name}`} data-tooltip="下载文件" onClick={download}>
          <Download />
        </IconButton>
        <FavouriteButton isFavourite={isFavourite} onChange={onFavourite} />
        <IconButton once label={`删除 ${name}`} data-tooltip="删除" onClick={onDelete}>
          <Trash2 />
        </IconButton>
      </div>
    </div>
  );
}

/**
 * Goes by the extension in the name, not by the content: `a.b.PNG` counts as an image and is
 * requested, `一.pdf` gets its icon without any request.
 */
function FilePicture({ id, name }: { id: string; name: string }) {
  const kind = fileKindOf(name);
  // Set by the thumbnail's `onError` and not reset, so a picture that failed once stays an icon
  // until the row is mounted anew.
  const [isBroken, setBroken] = useState(false);
  const [isOpen, setOpen] = useState(false);
  // Must stay below the hooks, since React needs the same hooks in each render, also in the one
  // after an image breaks.
  if (kind !== 'image' || isBroken) {
    const [Icon, look] = tiles[kind];
    return (
      <span className={classNames('grid size-11 shrink-0 place-items-center rounded-control', look)}>
        <Icon className="size-5" />
      </span>
    );
  }
  // Thumbnail and dialog share this address, so the small picture loads the full file;
  // `loading="lazy"` puts that off until the row comes near the view. The thumbnail's `alt` is
  // empty because its button already carries the name.
  const address = coursewareFileContentUrl(id);
  return (
    <>
      <button
        type="button"
        aria-label={`预览 ${name}`}
        data-tooltip="点击查看大图"
        onClick={() => setOpen(true)}
        className="size-11 shrink-0 cursor-zoom-in overflow-hidden rounded-control border border-line bg-sunken"
      >
        <img src={address} alt="" loading="lazy" onError={() => setBroken(true)} className="size-full object-cover" />
      </button>
      <Dialog
        open={isOpen}
        onClose={() => setOpen(false)}
        width="xl"
        title={<span className="wrap-anywhere">{name}</span>}
        description="图片预览 · 按 Esc 关闭"
        closeLabel="关闭图片预览"
      >
        <img src={address} alt={name} className="mx-auto max-h-[75dvh] max-w-full object-contain" />
      </Dialog>
    </>
  );
}
