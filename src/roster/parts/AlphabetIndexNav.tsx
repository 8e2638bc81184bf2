/*
 * Shows a column of letters that scrolls a list to the section pressed and marks the section being
 * read. Both presses and an observer of the section anchors set the one remembered key, and the
 * time of the last press decides whether the observer may speak. The anchors are found by id in
 * the page, so the list must render the `targetId` of each section it wants reached.
 */
import { type RefObject, useEffect, useRef, useState } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import type { AlphabetSection } from '../model/student-alphabet.ts';

/**
 * Pixels left free above the anchor; used only when the list has its own scroller.
 */
const GAP_ABOVE_ANCHOR = 8;
/**
 * For this long after a press the observer is not heeded.
 */
const JUMP_MS = 1_000;

/** The letters beside a long list of names. `scrollContainerRef` is the list's own scroller, if it has one. */
export function AlphabetIndexNav({
  sections,
  scrollContainerRef,
  className,
}: {
  sections: readonly AlphabetSection[];
  scrollContainerRef?: RefObject<HTMLElement | null>;
  className?: string;
}) {
  const [rememberedKey, setRememberedKey] = useState<string>();
  // The remembered letter may be gone once the list is filtered; then the first section is
  // current.
  const currentKey = (sections.find(({ key }) => key === rememberedKey) ?? sections[0])?.key;

  // The last sections of a list never reach its top: after a press the letter pressed is the current one.
  const jumpedAt = useRef(0);

  useEffect(() => {
    if (typeof IntersectionObserver === 'undefined') return;
    const keyOf = new Map<Element, string>();
    // The band near the top of the list in which one reads.
    const observer = new IntersectionObserver(
      (changes) => {
        // A smooth scroll passes other anchors on its way, and each would take the mark from the
        // letter pressed.
        if (Date.now() - jumpedAt.current < JUMP_MS) return;
        // `changes` holds just the anchors whose state changed, not all that are in the band. The
        // topmost of those inside wins; if there is none, the mark stays where it was.
        const [nearest] = changes
          .filter((change) => change.isIntersecting)
          .sort((a, b) => a.boundingClientRect.top - b.boundingClientRect.top);
        if (nearest) setRememberedKey(keyOf.get(nearest.target));
      },
      { root: scrollContainerRef?.current ?? null, rootMargin: '-12% 0px -72% 0px', threshold: [0, 1] },
    );
    for (const { key, targetId } of sections) {
      const anchor = document.getElementById(targetId);
      if (!anchor) continue;
      keyOf.set(anchor, key);
      observer.observe(anchor);
    }
    // New sections bring a new observer, so the old one must let go of its anchors first.
    return () => observer.disconnect();
  }, [sections, scrollContainerRef]);

  // Stands after the hooks, which React needs to run in the same order on every render.
  if (sections.length === 0) return null;
  return (
    <nav
      aria-label="按姓名首字母定位"
      className={classNames(
        'flex w-7 shrink-0 flex-col items-center border-line border-l print:hidden',
        !scrollContainerRef && 'sticky top-(--top-bar) self-start pt-2',
        className,
      )}
    >
      {sections.map(({ key, label, targetId }) => (
        <button
          key={key}
          type="button"
          aria-label={`定位到${label}组`}
          aria-current={key === currentKey || undefined}
          onClick={() => {
            setRememberedKey(key);
            jumpedAt.current = Date.now();
            scrollToAlphabetSection(targetId, scrollContainerRef?.current);
          }}
          className="grid size-5 place-items-center rounded-full text-badge text-ink-3 transition-colors hover:text-primary aria-current:scale-115 aria-current:bg-primary aria-current:font-semibold aria-current:text-on-primary"
        >
          {label}
        </button>
      ))}
    </nav>
  );
}

/**
 * Does nothing when no element has the id.
 */
export function scrollToAlphabetSection(targetId: string, container: HTMLElement | null | undefined): void {
  const anchor = document.getElementById(targetId);
  if (!anchor) return;
  const behavior = window.matchMedia('(prefers-reduced-motion: reduce)').matches ? 'instant' : 'smooth';
  if (!container) {
    // The browser takes the anchor's scroll margin into account here by itself; the way below has
    // to subtract it.
    anchor.scrollIntoView({ behavior, block: 'start' });
    return;
  }
  const distance = anchor.getBoundingClientRect().top - container.getBoundingClientRect().top;
  const coveredByHead = Number.parseFloat(getComputedStyle(anchor).scrollMarginTop) || 0;
  // With the container scrolled to 300, its top at 100, the anchor at 420 and a margin of 32, this
  // is 300 + 320 - 32 - 8 = 580.
  const top = container.scrollTop + distance - coveredByHead - GAP_ABOVE_ANCHOR;
  container.scrollTo({ behavior, top: Math.max(0, top) });
}
