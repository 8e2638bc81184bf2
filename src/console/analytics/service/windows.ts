import { z } from 'zod';
import { limitAndOffset } from '#service/paging.ts';
import { beijingToday } from '../../model/formats.ts';
import { DAY_MS, daysAfter, midnight } from './days.ts';
import type { Span } from './stored-days.ts';

/** The last `days` × 24 hours. */
export function lastHours(days: number): Span {
  const to = new Date();
  return { from: new Date(to.getTime() - days * DAY_MS), to };
}

/** The last `days` Beijing days, with today. */
export const lastDays = (days: number): Span => ({
  from: midnight(daysAfter(beijingToday(), 1 - days)),
  to: new Date(),
});

/** A number in a query that is one of few. */
export const numberOf = <Choice extends number>(choices: readonly Choice[], usual: Choice) =>
  z.coerce.number().pipe(z.literal(choices)).default(usual);

/** A day in a query. Neither clock nor database count through all that can be written as one. */
export const calendarDay = z.iso.date().startsWith('20');

/** An hour of a day, and a part of its ranking of pages. */
export const hourAndPages = limitAndOffset(100, 20).extend({
  date: calendarDay,
  hour: z.coerce.number().int().min(0).max(23),
});
