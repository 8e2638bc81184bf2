import { ChevronDown } from 'lucide-react';
import { type ReactNode, useId, useMemo } from 'react';
import { browserStore, useBrowserStore } from '#core/browser-store.ts';
import { IconButton } from './Button.tsx';
import { classNames } from './class-names.ts';

/** A part of a sheet that opens and closes at its head. The browser remembers which, by `storageKey`. */
export function CollapsibleSection({
  storageKey,
  initiallyOpen = true,
  toggleLabel,
  summary,
  className,
  children,
}: {
  storageKey: string;
  initiallyOpen?: boolean;
  /** Names the button, as "展开或收起排座规则". */
  toggleLabel: string;
  summary: ReactNode;
  className?: string;
  children: ReactNode;
}) {
  const store = useMemo(
    () =>
      browserStore(`kelvo.section.v1.${storageKey}`, (stored) =>
        typeof stored === 'boolean' ? stored : initiallyOpen,
      ),
    [storageKey, initiallyOpen],
  );
  const open = useBrowserStore(store);
  const body = useId();
  const toggle = () => store.change((stored) => !stored);
  return (
    <section className={className}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the button inside does the same for keyboards */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: the button inside does the same for keyboards */}
      <div onClick={toggle} className="flex min-h-14 cursor-pointer items-center gap-3 px-5 py-2.5 max-md:px-4">
        <div className="min-w-0 flex-1">{summary}</div>
        <IconButton label={toggleLabel} size="icon-sm" aria-expanded={open} aria-controls={open ? body : undefined}>
          <ChevronDown className={classNames('transition-transform', open && 'rotate-180')} />
        </IconButton>
      </div>
      {open ? <div id={body}>{children}</div> : null}
    </section>
  );
}
