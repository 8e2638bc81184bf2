import { useMemo } from 'react';
import { encode } from 'uqr';
import { classNames } from './class-names.ts';

const MARGIN = 4;

/** The path that draws the dark squares, and how many squares a side has with the margin that scanners need. */
export function qrCodePath(text: string): { path: string; size: number } {
  const { data, size } = encode(text, { border: 0 });
  const path = data
    .flatMap((row, y) => row.map((isDark, x) => (isDark ? `M${x + MARGIN} ${y + MARGIN}h1v1h-1z` : '')))
    .join('');
  return { path, size: size + 2 * MARGIN };
}

/** Black on white in both themes, or phones can't read it. */
export function QrCode({ text, label, className }: { text: string; label: string; className?: string }) {
  const { path, size } = useMemo(() => qrCodePath(text), [text]);
  return (
    <svg
      role="img"
      aria-label={label}
      width={size * 4}
      height={size * 4}
      viewBox={`0 0 ${size} ${size}`}
      shapeRendering="crispEdges"
      className={classNames('rounded-control', className)}
    >
      <path d={`M0 0h${size}v${size}H0z`} fill="#fff" />
      <path d={path} fill="#000" />
    </svg>
  );
}
