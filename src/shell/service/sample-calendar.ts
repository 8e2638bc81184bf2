import type { SamplePeople } from '#core/service/sample.ts';
import { addCalendarDays, shanghaiToday } from '#core/time/school-dates.ts';
import type { Db } from '#service/database/db.ts';
import { CHINA_WORKDAY } from '../calendar/contract.ts';
import { createCalendarEvent } from './entered-events.ts';
import { saveSubscription } from './holiday-feeds.ts';

const EVENTS: [daysFromToday: number, title: string][] = [
  [1, '校园安全教育日'],
  [4, '家长开放日'],
  [11, '期末复习动员会'],
];

/** What the school has planned, and the statutory holidays. */
export async function sampleCalendar(db: Db, { school, lin }: SamplePeople) {
  const holidays = { providerKey: CHINA_WORKDAY, feedUrl: '', authorityUrl: 'https://www.gov.cn/', enabled: true };
  for (const accountId of [school.accountId, lin.accountId]) await saveSubscription(db, accountId, holidays);
  for (const [daysFromToday, title] of EVENTS) {
    const day = addCalendarDays(shanghaiToday(), daysFromToday);
    await createCalendarEvent(
      db,
      { accountId: school.accountId, userId: lin.userId },
      { title, isAllDay: true, startsAt: `${day}T00:00:00+08:00`, endsAt: `${day}T23:59:59+08:00` },
    );
  }
}
