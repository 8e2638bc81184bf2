import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';

const instant = z.iso.datetime({ offset: true });

/** An event that the school enters by hand. */
export const schoolEvent = z
  .object({
    scopeType: z.literal('SCHOOL'),
    title: trimmedText(100),
    isAllDay: z.boolean(),
    startsAt: instant,
    endsAt: instant,
    timeZone: z.string().check(z.minLength(1), z.maxLength(64)),
  })
  .check(
    z.refine(({ startsAt, endsAt }) => {
      const lengthMs = Date.parse(endsAt) - Date.parse(startsAt);
      return lengthMs >= 0 && lengthMs <= 366 * 86_400_000;
    }, '结束时间不能早于开始时间，且相隔不超过一年'),
  );
export type SchoolEvent = z.output<typeof schoolEvent>;

/** Where the statutory holidays come from. Without an address it is the calendar that comes with the workbench. */
export const holidayFeed = z.object({
  providerKey: z.string().check(z.minLength(1), z.maxLength(64)),
  feedUrl: trimmedText(1000, 0),
  /** The official notice, for people to read. */
  authorityUrl: trimmedText(1000, 0),
  enabled: z.boolean(),
});
export type HolidayFeed = z.output<typeof holidayFeed>;

export interface CalendarSubscription extends HolidayFeed {
  /** In words for the teacher. */
  status: string;
  lastSuccessAt: string | null;
  /** The last day of the holidays that the school goes by; null when there are none any more. */
  lastHoliday: string | null;
}

/** The provider whose calendar comes with the workbench. */
export const CHINA_WORKDAY = 'china-workday';
