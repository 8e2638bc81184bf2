/*
 * Plays through what happens to a teacher's marks when somebody else has saved the same roll
 * meanwhile. Each case gives the row as it began, what she set by hand, the row as it is stored
 * now, and the outcome. `keepOwnMarks` gets these as lists of one row at most, and its three
 * results are folded into one object to compare.
 */
import { expect, test } from 'vitest';
import {
  type AttendancePatch,
  type AttendanceRow,
  resetAttendanceBaseline,
  updateAttendanceRow,
} from './attendance-row.ts';
import type { AttendanceStatus } from './attendance-status.ts';
import { keepOwnMarks } from './own-marks.ts';

/**
 * A version above 0 gives the row a record id, while version 0 leaves it null, which
 * `keepOwnMarks` takes for a student without a stored record. `fields` are laid on after the
 * baseline is set.
 */
const row = (status: AttendanceStatus, version: number, fields: Partial<AttendanceRow> = {}): AttendanceRow => {
  const student = { studentId: 's1', studentNo: '', fullName: '陈思远', gender: null, enrollmentStatus: null };
  const record = { recordId: version > 0 ? 'r1' : null, status, version, note: '', clubTags: [], hasLeft: false };
  return { ...(resetAttendanceBaseline([{ ...student, ...record }])[0] as AttendanceRow), ...fields };
};
/** A roll that nobody has called begins with everybody present. */
const fresh = updateAttendanceRow(row('UNKNOWN', 0), { status: 'PRESENT' });
/**
 * Not expected at school, so a stored PRESENT can't be the mere default: somebody must have marked
 * it, and her LATE yields.
 */
const away = row('UNKNOWN', 0, { enrollmentStatus: 'SUSPENDED' });

test.each<[string, AttendanceRow, AttendancePatch | undefined, AttendanceRow | undefined, object]>([
  ['over the mere default of the other', fresh, { status: 'LATE' }, row('PRESENT', 1), { status: 'LATE', version: 1 }],
  ['but not where both have marked', fresh, { status: 'LATE' }, row('ABSENT', 1), { yielded: ['陈思远'] }],
  [
    'nor where the other has found whom nobody expected',
    away,
    { status: 'LATE' },
    row('PRESENT', 1),
    { yielded: ['陈思远'] },
  ],
  ['over no mark of the other', away, { status: 'LATE' }, away, { status: 'LATE' }],
  ['nor what everybody was set to', fresh, undefined, row('ABSENT', 1), {}],
  ['nor what was taken back', fresh, { status: 'PRESENT' }, row('ABSENT', 1), {}],
  ['nor what is stored already', fresh, { status: 'LATE' }, row('LATE', 1), {}],
  ['over a record that stands as it was', row('LATE', 1), { status: 'ABSENT' }, row('LATE', 1), { status: 'ABSENT' }],
  ['not over one that was put right', row('LATE', 1), { status: 'ABSENT' }, row('PRESENT', 2), { yielded: ['陈思远'] }],
  [
    'a note beside the other’s mark',
    row('LATE', 1),
    { note: '堵车' },
    row('LEAVE', 2),
    { status: 'LEAVE', note: '堵车' },
  ],
  ['not on who has left', fresh, { status: 'LATE' }, undefined, { closed: ['陈思远'] }],
  ['not on a closed row', fresh, { status: 'LATE' }, row('LEAVE', 1, { hasLeft: true }), { closed: ['陈思远'] }],
])('her own mark is laid %s', (_, began, byHand, now, expected) => {
  // Without `byHand` the row is still set to PRESENT, as when all students are set at once. Only
  // `byHand` is looked at for changes, so such a row is passed over.
  const own = { ...updateAttendanceRow(began, byHand ?? { status: 'PRESENT' }), byHand };
  const { rows, yielded, closed } = keepOwnMarks([began], [own], now ? [now] : []);
  expect({ ...rows[0], ...(yielded.length > 0 && { yielded }), ...(closed.length > 0 && { closed }) }).toMatchObject(
    expected,
  );
  // `toMatchObject` lets additional fields pass, and `{}` matches any outcome, so the count is
  // what proves that no row is left to save.
  expect(rows).toHaveLength('status' in expected ? 1 : 0);
});
