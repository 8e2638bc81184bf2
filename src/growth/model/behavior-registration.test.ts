/*
 * Follows a registration from the stored state to the sentence that the teacher reads, once for a
 * behavior with a rule and once for one without.
 */
import { expect, test } from 'vitest';
import { noBehaviorStats } from '../contract/behavior-stats.ts';
import { LATENESS } from './behavior-counts.ts';
import { describeRegistration, registerForStudents } from './behavior-registration.ts';

const students = [
  { id: 'a', fullName: '陈思远' },
  { id: 'b', fullName: '孙逸' },
];
const ids = students.map(({ id }) => id);

test('roll calls and registrations together reach a tier, and the teacher reads who did', () => {
  // One of the six times that 陈思远 needs for the first tier.
  const records = { '2024-03-04': { a: { [LATENESS.id]: 1 } } };
  // Taken out on a day without records: it lowers no other day.
  const state = { ...noBehaviorStats, records, revoked: { '2024-03-02': { a: { [LATENESS.id]: 3 } } } };
  const lateMarks = { '2024-03-01': { a: { [LATENESS.id]: 2 } }, '2024-03-05': { a: { [LATENESS.id]: 2 } } };
  const shared = { behavior: LATENESS, date: '2024-03-06', lateMarks };
  // For 陈思远 1 registered and 2 + 2 from the roll calls make 5 before, and this one makes 6.
  // Subtracting the 3 over the whole period at once would leave 2, and no tier would be reached.
  const stored = registerForStudents(state, ids, shared);
  expect(stored.followups).toMatchObject([{ studentId: 'a', count: 6, status: 'pending' }]);
  expect(describeRegistration(state, stored, students, shared)).toBe(
    '2 名学生已登记“迟到”，云端已同步；当前周期 陈思远 6 次、孙逸 1 次；陈思远达到第 6 次，已生成待确认跟进',
  );
});

test('without a rule only the registration is told', () => {
  const talking = { id: 'talking', name: '讲话' };
  const shared = { behavior: talking, date: '2024-03-06', amount: 2, lateMarks: {} };
  // No rule exists for talking, so no period is counted and the sentence ends after the sync note.
  // The amount is told because it is above 1.
  const stored = registerForStudents(noBehaviorStats, ids, shared);
  expect(stored.records).toEqual({ '2024-03-06': { a: { talking: 2 }, b: { talking: 2 } } });
  expect(describeRegistration(noBehaviorStats, stored, students, shared)).toBe('2 名学生已登记“讲话” 2 次，云端已同步');
});
