import type { NavIconName } from '#core/registries/domains.ts';
import { navIconStrokes } from './nav-icon-strokes.ts';

/** A navigation icon in its two tones. Everything else uses plain icons in the text's colour. */
export function NavIcon({ name, size = 18 }: { name: NavIconName; size?: number }) {
  const [outline, accent] = navIconStrokes[name];
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      strokeWidth="1.8"
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
      className="shrink-0"
    >
      <path d={outline} stroke="var(--color-nav-ink)" />
      <path d={accent} stroke="var(--color-leaf)" />
    </svg>
  );
}
