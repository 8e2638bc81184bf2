/*
 * Draws the scores as a polygon over four rings and marks each corner with its dimension's short
 * label. The corners come from `radarRingVertices` and the data polygon from `radarDataPoints`, so
 * both must share one centre and one order of dimensions.
 */
import { dimensionLook } from '#growth/parts/evaluation/dimension-look.ts';
import type { DimensionScore } from '../../../model/profile-cards.ts';
import { radarDataPoints, radarRingVertices } from '../../../model/radar-chart.ts';
import { DIMENSION_PRESENTATION } from './dimension-presentation.ts';

/**
 * Half of the 160 by 160 view box; the rings shrink towards this point.
 */
const CENTRE = 80;
const RINGS = [1, 0.75, 0.5, 0.25];
/**
 * Calculated once for the module, as the corners don't depend on the scores.
 */
const vertices = radarRingVertices();
/**
 * Scales each corner's distance from the centre. A corner at 80,20 with the scale 0.5 gives 80 + 0
 * and 80 - 30, so "80,50".
 */
const ringPoints = (scale: number) =>
  vertices.map(({ x, y }) => `${CENTRE + (x - CENTRE) * scale},${CENTRE + (y - CENTRE) * scale}`).join(' ');

export function FiveEducationRadar({ scores, className }: { scores: readonly DimensionScore[]; className?: string }) {
  return (
    <figure aria-label="学生五育发展雷达图" className={className}>
      <svg viewBox="0 0 160 160" aria-hidden="true" className="block w-full overflow-visible">
        {RINGS.map((scale) => (
          <polygon key={scale} points={ringPoints(scale)} fill="none" stroke="var(--color-line)" />
        ))}
        {vertices.map(({ x, y }) => (
          <line key={x} x1={CENTRE} y1={CENTRE} x2={x} y2={y} stroke="var(--color-line)" />
        ))}
        <polygon
          points={radarDataPoints(scores)}
          fill="var(--color-primary)"
          fillOpacity={0.18}
          stroke="var(--color-primary)"
          strokeWidth={2}
          strokeLinejoin="round"
        />
        {scores.map(({ key }, place) => {
          // Corners are matched by position, not by key, so scores in another order would stand at
          // the wrong corners. One score too many falls back to the centre.
          const { x, y } = vertices[place] ?? { x: CENTRE, y: CENTRE };
          const { shortLabel } = DIMENSION_PRESENTATION[key];
          return (
            <g key={key} className={dimensionLook(shortLabel)}>
              <circle cx={x} cy={y} r={9} fill="var(--color-sheet)" stroke="var(--tone)" strokeWidth={1.5} />
              <text x={x} y={y + 3.5} textAnchor="middle" fontSize={8} fontWeight={700} fill="var(--tone)">
                {shortLabel}
              </text>
            </g>
          );
        })}
      </svg>
      <figcaption className="sr-only">德智体美劳五项归一化得分</figcaption>
    </figure>
  );
}
