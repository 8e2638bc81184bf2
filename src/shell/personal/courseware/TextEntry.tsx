/*
 * Renders one stored text as a row, with its links made clickable and with buttons to copy, mark
 * and delete it. Copying happens here and always takes the whole original content; marking and
 * deleting go to the caller. `isBusy` blocks only the deletion.
 */
import { Copy, Trash2 } from 'lucide-react';
import { IconButton } from '#core/kit/Button.tsx';
import { useCopied } from '#core/kit/use-copied.ts';
import { momentText } from '#core/time/moment-text.ts';
import { toastInfo, toastWarning } from '#core/toasts.tsx';
import type { CoursewareMessage } from './courseware.ts';
import { expiryLabel, textParts } from './courseware-entries.ts';
import { FavouriteButton } from './FavouriteButton.tsx';

export function TextEntry({
  message: { content, createdAt, expiresAt },
  isBusy,
  isFavourite,
  onFavourite,
  onDelete,
}: {
  message: CoursewareMessage;
  isBusy: boolean;
  isFavourite: boolean;
  onFavourite: (isFavourite: boolean) => void;
  onDelete: () => void;
}) {
  // The first value of the hook is left out because a toast tells the outcome.
  const [, copy] = useCopied();

  // `copy` answers whether it worked, so a refusal by the browser leads to the hint to select the
  // text by hand.
  async function copyText() {
    if (await copy(content)) toastInfo('文本已复制');
    else toastWarning('复制失败，请手动选择文本');
  }

  return (
    <div className="flex flex-col gap-1">
      <p className="whitespace-pre-wrap text-ink wrap-anywhere">
        {textParts(content).map(({ text, isLink }, index) =>
          isLink ? (
            // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a text never change their places
            <a key={index} href={text} target="_blank" rel="noreferrer" className="text-primary underline">
              {text}
            </a>
          ) : (
            text
          ),
        )}
      </p>
      <div className="flex flex-wrap items-center justify-between gap-x-3">
        <p className="text-ink-3 text-note">
          文本 · {momentText(createdAt)} · {expiryLabel(expiresAt)}
        </p>
        <div className="-mr-2 ml-auto flex">
          <IconButton label="复制文本" onClick={copyText}>
            <Copy />
          </IconButton>
          <FavouriteButton isFavourite={isFavourite} onChange={onFavourite} />
          <IconButton once label="删除文本" disabled={isBusy} onClick={onDelete}>
            <Trash2 />
          </IconButton>
        </div>
      </div>
    </div>
  );
}
