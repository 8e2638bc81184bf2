import * as z from 'zod/mini';
import { wholeOrNull } from './read.ts';

const minuteOfDay = z.int().check(z.minimum(0), z.maximum(1439));

/** 1 to 7, Monday first. */
const weekdays = z.pipe(
  z.array(z.int().check(z.minimum(1), z.maximum(7))).check(
    z.minLength(1),
    z.refine((days) => new Set(days).size === days.length),
  ),
  z.transform((days) => [...days].sort((a, b) => a - b)),
);

/** What a display does by itself. Times are minutes after midnight. */
export const powerPolicy = z.object({
  version: z.literal(1),
  /** The display program starts when Windows does. */
  startupEnabled: z.boolean(),
  shutdownEnabled: z.boolean(),
  shutdownTimeMinute: minuteOfDay,
  shutdownWeekdays: weekdays,
  lockEnabled: z.boolean(),
  lockTimeMinute: minuteOfDay,
  lockWeekdays: weekdays,
});
export type PowerPolicy = z.output<typeof powerPolicy>;

/** Whoever edits it works on a copy. */
export const DEFAULT_POWER_POLICY: PowerPolicy = {
  version: 1,
  startupEnabled: false,
  shutdownEnabled: false,
  shutdownTimeMinute: 20 * 60,
  shutdownWeekdays: [1, 2, 3, 4, 5, 6, 7],
  lockEnabled: false,
  lockTimeMinute: 22 * 60,
  lockWeekdays: [1, 2, 3, 4, 5, 6, 7],
};

export const normalizePowerPolicy = wholeOrNull(powerPolicy);
