/**
 * Draws a small figure as inline SVG: stem, two leaves, head and cheeks stay the same, and the
 * mood picks the strokes of the face from a table. Everything is placed in a box of 96 by 96, so
 * `size` scales the whole without touching a path. The drawing is hidden from screen readers, so
 * what it means must be said beside it.
 */
type YabaoMood = 'smile' | 'look' | 'sleep' | 'worry';

/** 芽宝: smiles as the assistant, looks around, sleeps where nothing is yet, worries when a whole page failed. */
export function Yabao({ mood = 'smile', size = 72 }: { mood?: YabaoMood; size?: number }) {
  return (
    <svg width={size} height={size} viewBox="0 0 96 96" fill="none" strokeLinecap="round" aria-hidden="true">
      <path d="M48 44c-1-6-1-11 0-17" stroke="#0f6b43" strokeWidth="3.6" />
      <path d="M47.5 30C46 18 37 10.5 22 11c1 13 10 21 25.5 19z" fill="#0f6b43" />
      <path d="M48.5 27C49 13 58 4.5 75 4c0 14.5-9.5 24-26.5 23z" fill="#19ad69" />
      <path
        d="M48 41c17 0 27 11 27 26 0 14-11 22-27 22S21 81 21 67c0-15 10-26 27-26z"
        fill="#fff6dc"
        stroke="#173b2b"
        strokeWidth="2.6"
      />
      <g fill="#f0a184" opacity=".55">
        <ellipse cx="31.5" cy="69" rx="4" ry="2.8" />
        <ellipse cx="64.5" cy="69" rx="4" ry="2.8" />
      </g>
      {faces[mood]}
    </svg>
  );
}

/**
 * Spread it before a `strokeWidth` of its own: the later attribute wins, so the eyes get 6 and not
 * 2.4.
 */
const pen = { stroke: '#173b2b', strokeWidth: 2.4 };
/**
 * The eyes are paths of no length (`h0`), visible as dots only through the round `strokeLinecap`
 * set on the `svg`.
 */
const faces = {
  smile: (
    <>
      <path d="M38.5 62h0M57.5 62h0" {...pen} strokeWidth="6" />
      <path d="M43.5 69.5q4.5 4.5 9 0" {...pen} />
    </>
  ),
  look: (
    <>
      <path d="M41.5 63.5h0M60.5 63.5h0" {...pen} strokeWidth="6" />
      <path d="M47 71q3.5 2.5 7 0" {...pen} />
    </>
  ),
  sleep: (
    <>
      <path d="M35 62q3.5 3 7 0M54 62q3.5 3 7 0" {...pen} />
      <path d="M48 71h0" {...pen} strokeWidth="4" />
    </>
  ),
  worry: (
    <>
      <path d="M39 63h0M57 63h0" {...pen} strokeWidth="6" />
      <path d="M34 56l6-2M62 56l-6-2" {...pen} strokeWidth="2" />
      <path d="M44 73q4-3.5 8 0" {...pen} />
    </>
  ),
};
