/*
 * Shows a head that is a button, with content below that is hidden rather than removed. Whether it
 * is open comes from the parent's `open` or else from its own state, and the children are first
 * rendered once it has been open.
 */
import { ChevronDown } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import { classNames } from '#core/kit/class-names.ts';

/** A part of a side column or dialog that opens at its head. With `open` its parent decides. What was typed in it stays. */
export function CollapsiblePanel({
  title,
  description,
  ariaLabel,
  open,
  defaultOpen = true,
  onOpenChange,
  className,
  children,
}: {
  title: string;
  description?: ReactNode;
  ariaLabel: string;
  open?: boolean;
  defaultOpen?: boolean;
  onOpenChange?: (open: boolean) => void;
  className?: string;
  children: ReactNode;
}) {
  const [own, setOwn] = useState(defaultOpen);
  // `??` makes a given false count as the parent's decision too.
  const isOpen = open ?? own;
  const [wasOpen, setWasOpen] = useState(isOpen);
  // Set while rendering, so React renders again at once with the children in place. The test for
  // `wasOpen` keeps this from repeating.
  if (isOpen && !wasOpen) setWasOpen(true);
  const content = useId();

  function toggle() {
    // With `open` given, a press only reports the wish; nothing moves until the parent passes the
    // new value.
    if (open === undefined) setOwn(!isOpen);
    onOpenChange?.(!isOpen);
  }

  return (
    <section aria-label={ariaLabel} className={classNames('border-line border-t first:border-t-0', className)}>
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={content}
        onClick={toggle}
        className="flex w-full items-start gap-3 px-4 py-3 text-left transition-colors hover:bg-sunken focus-visible:-outline-offset-2"
      >
        <span className="min-w-0 flex-1">
          <span className="block font-semibold text-body text-ink">{title}</span>
          {description ? <span className="block text-pretty text-note">{description}</span> : null}
        </span>
        <ChevronDown aria-hidden className={classNames('mt-1 transition-transform', isOpen && 'rotate-180')} />
      </button>
      <div id={content} hidden={!isOpen} className="px-4 pb-4">
        {wasOpen ? children : null}
      </div>
    </section>
  );
}
