/*
 * Shows a titled list of entries, each with a button that removes it, and the caller's controls
 * for adding more below. It owns no data: a press reports the entry's position, and the caller
 * works out the new list. Keyboard focus is moved before the entry disappears.
 */
import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '#core/kit/Button.tsx';

export interface Limit {
  /**
   * Has to be unique and stay with its entry; it lets React keep the neighbour's element, and the
   * focus on it, when an entry goes.
   */
  key: string;
  text: ReactNode;
  removeLabel: string;
}

/** What is asked for so far, and below it (`children`) the way to ask for more. */
export function LimitList({
  title,
  count,
  limits,
  disabled,
  onRemove,
  listLabel,
  children,
}: {
  title: string;
  count: string;
  limits: readonly Limit[];
  disabled?: boolean;
  /**
   * The index is a position in `limits`, so the caller's own array must have the same order.
   */
  onRemove: (index: number) => void;
  listLabel?: string;
  children: ReactNode;
}) {
  return (
    <section aria-label={title} className="border-line-strong border-t border-dashed py-3 first:border-t-0 first:pt-0">
      <h4 className="font-semibold text-ink text-small">
        {title} <span className="ml-1 font-normal text-ink-3 text-note">{count}</span>
      </h4>
      {limits.length > 0 && (
        <ul aria-label={listLabel} className="mt-1">
          {limits.map(({ key, text, removeLabel }, index) => (
            <li key={key} className="flex items-center gap-2 text-body">
              <span className="min-w-0 flex-1">{text}</span>
              <IconButton
                once
                size="icon-sm"
                label={removeLabel}
                disabled={disabled}
                onClick={({ currentTarget }) => {
                  // Must come before `onRemove`: the neighbours are found from the button's place
                  // in the page, and a focused button that is removed loses the focus to the
                  // document.
                  focusBeside(currentTarget);
                  onRemove(index);
                }}
              >
                <X />
              </IconButton>
            </li>
          ))}
        </ul>
      )}
      {children}
    </section>
  );
}

/** Before a button goes with its entry the focus moves on: to the next entry, or to what adds one. */
function focusBeside(button: HTMLElement): void {
  const entry = button.closest('li');
  // Of three entries, removing the second leads to the third, and removing the third leads to the
  // second.
  const other = entry?.nextElementSibling ?? entry?.previousElementSibling;
  // With the last entry gone, the first select in the section takes the focus, so `children`
  // should contain one; otherwise the focus is not moved.
  const next = other?.querySelector('button') ?? button.closest('section')?.querySelector('select');
  next?.focus({ preventScroll: true });
}
