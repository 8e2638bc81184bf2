/*
 * Invents about two months of behaviour records for a sample class and stores them as its
 * statistics document. Events are drawn first, and the daily counts are then added up from them,
 * so the two always agree. Follow-ups are made separately from the default lateness rule. The seed
 * fixes the draws, while event ids are random and dates move with the current day.
 */
import { randomUUID } from 'node:crypto';
import { addCalendarDays, calendarDaysUpTo, mondayOf, shanghaiToday } from '#core/time/school-dates.ts';
import type { SampleClass } from '#roster/service/sample.ts';
import { drawer } from '#roster/service/sample.ts';
import type { Db } from '#service/database/db.ts';
import { putDocument } from '#service/documents.ts';
import type { BehaviorEvent, BehaviorStatsState, FollowUp } from '../../contract/behavior-stats.ts';
import { defaultLatenessRule } from '../../model/behavior-stats.ts';
import { behaviorStatsOf } from './endpoints.ts';

const OWN = { id: 'custom-1756700000000', name: '忘带课本' };
// The more common one is, the further in front it stands.
const BEHAVIORS = ['talking', 'discipline', 'late-study-restroom', OWN.id, 'leaving-seat', 'attendance-late'];
/**
 * Behaviours without an entry here get no note, even when one is drawn.
 */
const NOTES: Record<string, string> = {
  talking: '自习时和同桌讲话，提醒后停止',
  discipline: '第四节趴在桌上，说昨晚睡得晚',
  'late-study-restroom': '晚修第二节出去两次',
};

/** Two months of what was noticed in class, a few times a day, mostly of the same students. */
export async function sampleBehavior(db: Db, { accountId, classId, teacherId, studentIds }: SampleClass, seed: number) {
  const draw = drawer(seed * 577 + 3);
  const today = shanghaiToday();
  // Each student has a 30 percent chance of being among those who are noticed, and all events fall
  // on this group.
  const restless = studentIds.filter(() => draw.chance(0.3));
  // Ends yesterday and keeps school days only. Monday plus 5 is Saturday, so a Friday is still
  // before it and stays, while Saturday and Sunday are dropped. Comparing the strings works
  // because the dates are written year first.
  const days = calendarDaysUpTo(addCalendarDays(today, -1), 56).filter(
    (day) => day < addCalendarDays(mondayOf(day), 5),
  );
  const events: BehaviorEvent[] = days.flatMap((date) =>
    Array.from({ length: draw.below(5) }, () => {
      const behaviorId = draw.pickCommon(BEHAVIORS);
      const note = draw.chance(0.25) ? NOTES[behaviorId] : undefined;
      // The hour has one digit after the fixed 0, and the minute starts at 10, so both have two
      // digits without padding. Hours 01 to 08 in UTC are 9 in the morning to shortly before 5 in
      // the afternoon in Shanghai.
      return {
        ...{ id: randomUUID(), studentId: draw.pickCommon(restless), behaviorId, date, amount: 1 },
        ...{ source: 'manual' as const, createdAt: `${date}T0${1 + draw.below(8)}:${10 + draw.below(50)}:00.000Z` },
        ...(note && { note }),
      };
    }),
  );
  // All times have the same format, so the order of the text is the order of time.
  events.sort((a, b) => a.createdAt.localeCompare(b.createdAt));
  const records: BehaviorStatsState['records'] = {};
  for (const { date, studentId, behaviorId, amount } of events) {
    records[date] ??= {};
    const ofDay = records[date];
    ofDay[studentId] ??= {};
    const ofStudent = ofDay[studentId];
    // Two events of talking by one student on one day add up to 2.
    ofStudent[behaviorId] = (ofStudent[behaviorId] ?? 0) + amount;
  }
  // The oldest comes first, as in the events.
  const followups = restless
    .slice(0, 3)
    .map((studentId, index) => followUpOf(studentId, index, today))
    .reverse();
  const state: BehaviorStatsState = {
    records,
    revoked: {},
    custom: [OWN],
    events,
    rules: [defaultLatenessRule],
    followups,
  };
  await putDocument(db, { account: { id: accountId }, user: { id: teacherId } }, behaviorStatsOf(classId), state);
}

/** What a student's lateness has led to: a measure that waits, one that is watched, one that has helped. */
function followUpOf(studentId: string, index: number, today: string): FollowUp {
  const [tier] = defaultLatenessRule.thresholds;
  // Three follow-ups start 3, 12 and 21 days ago, so the one that waits is the newest and the
  // completed one the oldest.
  const createdAt = `${addCalendarDays(today, -3 - 9 * index)}T00:10:00.000Z`;
  const status = (['pending', 'observing', 'completed'] as const)[index] ?? 'pending';
  // `periodKey` is the month of creation, as 2026-09 from 2026-09-01. Only the observed follow-up
  // gets a review date, four days ahead, and only the completed one a closing note.
  return {
    ...{
      id: randomUUID(),
      studentId,
      behaviorId: defaultLatenessRule.behaviorId,
      periodKey: createdAt.slice(0, 7),
      status,
    },
    ...{ thresholdId: tier?.id ?? '', count: tier?.count ?? 0, measure: tier?.measure ?? '', ownerName: '林晓雨' },
    ...{ createdAt, updatedAt: createdAt },
    ...(status === 'observing' && { reviewDate: addCalendarDays(today, 4) }),
    ...(status === 'completed' && { note: '和家长约好提前十分钟出门，两周没有再迟到。' }),
  };
}
