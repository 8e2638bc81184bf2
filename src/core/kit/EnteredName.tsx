/*
 * Draws a name as a small pill, with an optional note and a remove button whose handler is wrapped
 * in `once`. It keeps no state: the caller takes the name out of its list.
 */
import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { classNames } from './class-names.ts';
import { once } from './once.ts';

/** One of the names that somebody has entered, with its remove button; without `onRemove` it stays. */
export function EnteredName({
  name,
  note,
  removeLabel = `移除${name}`,
  disabled,
  onRemove,
}: {
  name: string;
  note?: ReactNode;
  /**
   * The default contains the name, so that screen readers can tell several remove buttons apart.
   */
  removeLabel?: string;
  /**
   * Takes the click handler away and sets `aria-disabled`, so the button can still hold the focus.
   */
  disabled?: boolean;
  onRemove?: () => void;
}) {
  return (
    <span
      className={classNames(
        'inline-flex h-7 items-center gap-1 rounded-stamp bg-sunken pl-2 text-ink-2 text-small max-md:h-10',
        !onRemove && 'pr-2',
      )}
    >
      {name}
      {note && <span className="text-ink-3 text-note">{note}</span>}
      {onRemove && (
        <button
          type="button"
          aria-label={removeLabel}
          aria-disabled={disabled}
          onClick={disabled ? undefined : once(() => onRemove())}
          className="grid h-full w-7 place-items-center text-ink-3 hover:text-bad aria-disabled:text-line-strong max-md:w-10"
        >
          <X className="size-3.5" />
        </button>
      )}
    </span>
  );
}
