import { addCalendarDays, shanghaiToday } from '#core/school-dates.ts';
import type { SampleClass } from '#roster/service/sample.ts';
import type { Db } from '#service/database/db.ts';
import { leavePlans } from '../tables.ts';

/** Days from today. */
const PLANS = [
  { place: 11, from: -1, to: 1, reason: '发烧，在家休息' },
  { place: 23, from: 2, to: 3, reason: '参加市青少年编程比赛' },
  { place: 30, from: 5, to: 5, reason: '牙齿矫正复诊' },
  { place: 8, from: -9, to: -8, reason: '家中有事' },
  { place: 19, from: 1, to: 1, reason: '门诊复查', status: 'CANCELED' as const },
];

export async function sampleLeave(db: Db, { teacherId, studentIds }: SampleClass) {
  const day = (offset: number) => addCalendarDays(shanghaiToday(), offset);
  await db.insert(leavePlans).values(
    PLANS.map(({ place, from, to, ...plan }) => ({
      ...plan,
      studentId: studentIds[place] as string,
      startDate: day(from),
      endDate: day(to),
      setByUserId: teacherId,
    })),
  );
}
