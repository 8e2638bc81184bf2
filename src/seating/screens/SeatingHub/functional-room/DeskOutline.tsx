import type { DeskShape } from '../../../model/room-desks.ts';

/** In a square of 100. */
const OUTLINES: Record<DeskShape, string> = {
  hexagon: '50,2 98,27 98,73 50,98 2,73 2,27',
  octagon: '29,2 71,2 98,29 98,71 71,98 29,98 2,71 2,29',
  pair: '2,30 98,30 98,70 2,70',
  single: '2,2 98,2 98,98 2,98',
  unknown: '2,15 98,15 98,85 2,85',
};

/** The top of a desk, as large as its box. */
export function DeskOutline({ shape, className }: { shape: DeskShape; className?: string }) {
  return (
    <svg aria-hidden viewBox="0 0 100 100" preserveAspectRatio="none" className={className}>
      <polygon
        points={OUTLINES[shape]}
        vectorEffect="non-scaling-stroke"
        strokeLinejoin="round"
        className="fill-sunken stroke-line-strong"
      />
    </svg>
  );
}
