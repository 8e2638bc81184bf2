/*
 * Draws the rows of a card for changing a picture: one kind is a plain button, the other a label
 * around a visually hidden file input. Both share one look and the same two-line text, and both
 * leave the actual change to their callers. A chosen file is checked here first, and the caller
 * then hears either of the file or of the refusal, never of both.
 */
import { Check, Upload } from 'lucide-react';
import type { ReactNode } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { customAvatarMaxBytes } from './custom-avatar.ts';

// The lines of a card in which somebody's picture is changed.

const look =
  'flex w-full items-center gap-2.5 rounded-stamp px-2 py-1.5 text-left text-ink transition-colors hover:bg-sunken disabled:text-ink-3';

function ActionText({ title, note }: { title: string; note: string }) {
  return (
    <span className="min-w-0 flex-1">
      <span className="block text-body">{title}</span>
      <span className="block text-ink-3 text-note">{note}</span>
    </span>
  );
}

export function AvatarAction({
  icon,
  title,
  note,
  isChosen = false,
  disabled,
  onClick,
}: {
  icon: ReactNode;
  title: string;
  note: string;
  isChosen?: boolean;
  disabled: boolean;
  onClick: () => void;
}) {
  return (
    <button type="button" disabled={disabled} onClick={onClick} className={look}>
      {icon}
      <ActionText title={title} note={note} />
      {isChosen && <Check aria-label="使用中" className="text-primary" />}
    </button>
  );
}

const pictureTypes = ['image/png', 'image/jpeg', 'image/webp'];

/**
 * Gives the message to show, or undefined when the picture may be used. Type comes before size, so
 * a 3 MB GIF is refused for being a GIF. Exactly 1,500,000 bytes still pass. The input's `accept`
 * is only a hint to the file dialog, so the type has to be checked again here.
 */
function refusalOf({ type, size }: File): string | undefined {
  if (!pictureTypes.includes(type.toLowerCase())) return '请选择 PNG、JPG 或 WebP 图片';
  if (size > customAvatarMaxBytes) return '自定义头像请控制在 1.5 MB 以内';
}

export function AvatarFileAction({
  note,
  disabled,
  onChoose,
  onRefuse,
}: {
  note: string;
  disabled?: boolean;
  onChoose: (picture: File) => void;
  onRefuse: (message: string) => void;
}) {
  return (
    <label className={classNames(look, disabled ? 'text-ink-3' : 'cursor-pointer focus-within:bg-sunken')}>
      <Upload />
      <ActionText title="自定义头像" note={note} />
      <input
        type="file"
        accept={pictureTypes.join()}
        disabled={disabled}
        className="sr-only"
        onChange={({ target }) => {
          // Taken out before the input is emptied, because emptying it clears its file list too.
          // Without a file neither callback runs.
          const file = target.files?.[0];
          target.value = ''; // so that the same file can be chosen again
          if (!file) return;
          const refusal = refusalOf(file);
          if (refusal) onRefuse(refusal);
          else onChoose(file);
        }}
      />
    </label>
  );
}
