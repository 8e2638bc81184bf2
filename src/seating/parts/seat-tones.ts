/*
 * Gives each seat tone its class names for a taken seat, a free seat and a dot; look adds the
 * parts that all tones share.
 */
import type { SeatTone } from '../model/seat-grid.ts';

/** A seat that is taken, a free one, and a dot that stands for the group. */
export const SEAT_TONE_LOOKS: Record<SeatTone, { seat: string; empty: string; dot: string }> = {
  emerald: look('border-chart-1/35 bg-chart-1/8 dark:bg-chart-1/12', 'border-chart-1/35', 'bg-chart-1'),
  sky: look('border-chart-3/35 bg-chart-3/8 dark:bg-chart-3/12', 'border-chart-3/35', 'bg-chart-3'),
  amber: look('border-chart-2/35 bg-chart-2/8 dark:bg-chart-2/12', 'border-chart-2/35', 'bg-chart-2'),
  rose: look('border-chart-4/35 bg-chart-4/8 dark:bg-chart-4/12', 'border-chart-4/35', 'bg-chart-4'),
  cyan: look('border-chart-6/35 bg-chart-6/8 dark:bg-chart-6/12', 'border-chart-6/35', 'bg-chart-6'),
};

/**
 * A function declaration is hoisted, so the table above can call it while the module loads; an
 * arrow function in a const would throw there.
 */
function look(seat: string, edge: string, dot: string) {
  return { seat: `${seat} text-ink`, empty: `${edge} border-dashed text-ink-3`, dot };
}
