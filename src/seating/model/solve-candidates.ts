import { solveSeating } from './solve-seating.ts';
import { parseSeatingSolverInput, type SeatingResult } from './solver-records.ts';

const MOST_CANDIDATES = 5;
const SEED_STEP = 0x9e37_79b9;

const candidateCount = (count: number) => Math.min(Math.max(Math.floor(count) || 1, 1), MOST_CANDIDATES);

/** Plans first, the best of them in front. */
function compareResults(a: SeatingResult, b: SeatingResult): number {
  const isPlan = ({ status }: SeatingResult) => Number(status === 'feasible');
  return isPlan(b) - isPlan(a) || (b.score ?? -1) - (a.score ?? -1) || a.seed - b.seed;
}

/** Several plans for one unchecked input, each from a seed of its own. The first has the seed of the request. */
export function solveCandidates(
  value: unknown,
  count: number,
  onProgress?: (completed: number, total: number) => void,
): SeatingResult[] {
  const input = parseSeatingSolverInput(value);
  const total = candidateCount(count);
  const results = Array.from({ length: total }, (_, index) => {
    const seed = (input.request.seed + Math.imul(index, SEED_STEP)) >>> 0;
    const result = solveSeating({ ...input, request: { ...input.request, seed } });
    onProgress?.(index + 1, total);
    return result;
  });
  return results.sort(compareResults);
}
