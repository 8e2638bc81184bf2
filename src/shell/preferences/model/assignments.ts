import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { padTwoDigits } from '#core/time/school-dates.ts';
import { distinct, flag, number } from './schemas.ts';

/** Every list of states holds these; a teacher may add others. */
const SYSTEM_STATES = ['UNRECORDED', 'COMPLETED', 'INCOMPLETE', 'MISSING'];

const state = z.object({
  status: trimmedText(64),
  color: z.string().check(z.trim(), z.regex(/^#([0-9a-f]{3}|[0-9a-f]{6}|[0-9a-f]{8})$/i)),
  points: z._default(number(-999, 999), 0),
});

export const assignmentPreferences = z.object({
  titlePrefix: z.object({ enabled: flag, template: z.enum(['WEEK', 'DATE', 'WEEK_DATE']) }),
  states: z.array(state).check(
    z.maxLength(32),
    distinct('status'),
    z.refine((states) => SYSTEM_STATES.every((name) => states.some(({ status }) => status === name))),
  ),
  categories: z.array(trimmedText(32)).check(z.maxLength(64), distinct()),
  parentVisibleDefault: flag,
  answerVisibleDefault: flag,
});
export type AssignmentPreferences = z.output<typeof assignmentPreferences>;
type AssignmentTitleTemplate = AssignmentPreferences['titlePrefix']['template'];

export const defaultAssignmentPreferences: AssignmentPreferences = {
  titlePrefix: { enabled: false, template: 'WEEK' },
  states: [
    { status: 'UNRECORDED', color: '#94a3b8', points: 0 },
    { status: 'COMPLETED', color: '#58CC73', points: 2 },
    { status: 'INCOMPLETE', color: '#F5A623', points: 1 },
    { status: 'MISSING', color: '#FF6B6B', points: 0 },
  ],
  categories: [],
  parentVisibleDefault: false,
  answerVisibleDefault: false,
};

export function validateAssignmentPreferences(value: unknown): AssignmentPreferences | undefined {
  return assignmentPreferences.safeParse(value).data;
}

/** How the title of new homework begins, as 第2周·周三. */
export function formatAssignmentTitlePrefix(
  template: AssignmentTitleTemplate,
  date = new Date(),
  weekNumber?: number | null,
): string {
  const monthDay = padTwoDigits(date.getMonth() + 1) + padTwoDigits(date.getDate());
  if (template === 'DATE') return monthDay;
  const week = `第${Number.isFinite(weekNumber) ? weekNumber : 'N'}周`;
  return `${template === 'WEEK' ? week : monthDay}·周${'日一二三四五六'[date.getDay()]}`;
}
