import { type ComponentProps, useEffect, useRef } from 'react';
import { useLocation } from 'react-router';
import { classNames } from '#core/kit/class-names.ts';

/** The part of a sidebar that scrolls. The current page's entry is in sight, whatever led to it. */
export function SidebarScroller({ className, ...rest }: ComponentProps<'div'>) {
  const part = useRef<HTMLDivElement>(null);
  const { pathname } = useLocation();

  // biome-ignore lint/correctness/useExhaustiveDependencies: each page has an entry of its own
  useEffect(() => {
    // With the frame, which lays out the page anyway: any sooner, it would hold up the change of pages.
    const frame = requestAnimationFrame(() =>
      part.current?.querySelector('[aria-current=page]')?.scrollIntoView({ block: 'nearest' }),
    );
    return () => cancelAnimationFrame(frame);
  }, [pathname]);

  return (
    <div {...rest} ref={part} className={classNames('min-h-0 flex-1 scroll-pb-8 overflow-y-auto pb-4', className)} />
  );
}
