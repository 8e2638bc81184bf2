import { GrowthDimensions } from '#growth/model/growth-dimensions.ts';

const RADIUS = 66;
const CENTRE = 80;

/** 0 to 100, whatever the service made of it. */
export const boundScore = (score: number): number => Math.min(100, Math.max(0, score || 0));

/** Point `place` of `count` on a circle: the first above its centre, the others clockwise. */
export function polarPoint(place: number, count: number, radius: number, centre: number) {
  const angle = -Math.PI / 2 + (2 * Math.PI * place) / count;
  return { x: centre + Math.cos(angle) * radius, y: centre + Math.sin(angle) * radius };
}

export const radarRingVertices = (count: number = GrowthDimensions.length, radius = RADIUS, centre = CENTRE) =>
  Array.from({ length: count }, (_, place) => polarPoint(place, count, radius, centre));

export const radarDataPoints = (
  scores: readonly { normalizedScore: number }[],
  radius = RADIUS,
  centre = CENTRE,
): string =>
  scores
    .map(({ normalizedScore }, place) => {
      const { x, y } = polarPoint(place, scores.length, (radius * boundScore(normalizedScore)) / 100, centre);
      return `${x.toFixed(2)},${y.toFixed(2)}`;
    })
    .join(' ');
