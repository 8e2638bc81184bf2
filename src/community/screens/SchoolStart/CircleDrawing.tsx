/**
 * Draws a decorative SVG of four class cards joined by dashed lines to a school circle, with three
 * role labels in a row below. Each position is the middle of its card, in units of the 420 by 320
 * view box. The school sits at their common centre: (80 + 340) / 2 = 210 and (62 + 212) / 2 = 137.
 */
const CLASSES = [
  { name: '三年级1班', x: 80, y: 62 },
  { name: '三年级2班', x: 340, y: 62 },
  { name: '四年级1班', x: 80, y: 212 },
  { name: '四年级3班', x: 340, y: 212 },
];
/**
 * Labels are 62 wide and start 76 apart from x = 103, so the third ends at 317 and the row is
 * centred on 210. A fourth would need a new start.
 */
const BUBBLES = ['成员', '教务', '教师'];

/** A school in the middle of its classes. */
export function CircleDrawing() {
  // SVG paints in source order: cards come after their lines and the school circle after both,
  // which hides the line ends.
  return (
    <svg
      viewBox="0 0 420 320"
      aria-hidden="true"
      textAnchor="middle"
      className="h-full w-full border-line bg-sunken/55 p-4 max-lg:max-h-84 max-lg:border-t lg:border-l"
    >
      {CLASSES.map(({ name, x, y }) => (
        <g key={name}>
          <line x1="210" y1="137" x2={x} y2={y} className="stroke-line-strong" strokeDasharray="4 4" />
          <rect x={x - 58} y={y - 28} width="116" height="56" rx="10" className="fill-sheet stroke-line" />
          <text x={x} y={y - 4} className="fill-ink text-[13px]">
            {name}
          </text>
          {[-24, -12, 0, 12, 24].map((dot) => (
            <circle key={dot} cx={x + dot} cy={y + 13} r="4" className="fill-primary-soft stroke-leaf" />
          ))}
        </g>
      ))}
      <circle cx="210" cy="137" r="52" className="fill-primary-soft stroke-leaf" strokeWidth="1.5" />
      <text x="210" y="133" className="fill-primary font-semibold text-[14px]">
        青禾
      </text>
      <text x="210" y="152" className="fill-primary font-semibold text-[14px]">
        实验小学
      </text>
      {BUBBLES.map((name, index) => (
        <g key={name}>
          <rect x={103 + index * 76} y="276" width="62" height="28" rx="14" className="fill-sheet stroke-line-strong" />
          <text x={134 + index * 76} y="295" className="fill-ink-2 text-[12px]">
            {name}
          </text>
        </g>
      ))}
    </svg>
  );
}
