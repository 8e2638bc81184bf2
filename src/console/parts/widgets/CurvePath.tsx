/*
 * Draws a trend line and, where `area` is given, a fill beneath it that fades out towards the
 * bottom.
 */
import { useId } from 'react';
import type { CurvePaths } from '../../model/curve.ts';

/** For a drawing with the view box 0 0 100 100, in the current text colour. */
export function CurvePath({ path, area }: CurvePaths) {
  // Unique per instance, so that two curves on a page don't share a gradient. Characters such as
  // colons in React's id are removed because the id is used within `url(#…)`.
  const id = `platform-curve-${useId().replace(/[^\w-]/g, '')}`;
  return (
    <>
      <linearGradient id={id} x1="0" y1="0" x2="0" y2="1">
        <stop offset="0%" stopColor="currentColor" stopOpacity="0.3" />
        <stop offset="60%" stopColor="currentColor" stopOpacity="0.08" />
        <stop offset="100%" stopColor="currentColor" stopOpacity="0" />
      </linearGradient>
      {area ? <path d={area} fill={`url(#${id})`} stroke="none" /> : null}
      <path d={path} fill="none" stroke="currentColor" strokeWidth="2" vectorEffect="non-scaling-stroke" />
    </>
  );
}
