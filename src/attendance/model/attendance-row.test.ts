/*
 * Checks how raw answers become roll rows, how a roll gets its first marks, and which marks a save
 * sends. The tests follow a row's course: normalizing, then the defaults or the marks of the
 * session before, then edits, then the list of marks. Every edit is measured against the status
 * and note with which the row began, which is what `dirty` tells. The last test hands such rows to
 * the summary and checks who counts in the rate.
 */
import { expect, test } from 'vitest';
import {
  type AttendanceRow,
  applyDefaultAttendanceStatus,
  applyPreviousSessionStatuses,
  buildAllAttendanceMarks,
  buildChangedAttendanceMarks,
  isNotablyChanged,
  normalizeAttendanceRow,
  type RollRow,
  updateAttendanceRow,
} from './attendance-row.ts';
import { countAttendanceDenominator, summarizeRoll } from './roll-summary.ts';

const named = { studentId: 's1', fullName: '陈思远' };
/**
 * The default is a row that nobody has marked: no record, version 0 and UNKNOWN. `fields` is
 * spread last, so a test names only what differs.
 */
const row = (fields: Partial<RollRow> = {}): RollRow => ({
  ...named,
  studentNo: '',
  gender: null,
  recordId: null,
  status: 'UNKNOWN',
  version: 0,
  note: '',
  enrollmentStatus: null,
  clubTags: [],
  hasLeft: false,
  ...fields,
});
/**
 * The record id alone, or the version above 0, keeps defaults and carried-over marks away from
 * such a row.
 */
const recorded = (status: RollRow['status'], fields: Partial<RollRow> = {}) =>
  row({ recordId: 'r1', version: 1, status, ...fields });

// An expected null means that the row is refused. Otherwise only the fields named here are
// compared, except in the first case, where `row()` spells out every default.
test.each<[string, unknown, Partial<RollRow> | null]>([
  ['only what is needed, by its other names', { student_id: 's1', full_name: '陈思远' }, row()],
  ['an empty name beside another', { ...named, fullName: '', full_name: '陈思远', record_id: 'r' }, { recordId: 'r' }],
  ['nobody', { studentId: 's1' }, null],
  ['no record at all', '陈思远', null],
  ['a state in small letters', { ...named, status: 'late' }, { status: 'LATE' }],
  ['a state of tomorrow', { ...named, status: 'REMOTE' }, { status: 'UNKNOWN' }],
  ['a version written as text', { ...named, version: '3' }, { version: 3 }],
  ['a version that is none', { ...named, version: 2.5 }, { version: 0 }],
  ['long leave without a note', { ...named, note: ' ', enrollment_status: 'long_leave' }, { note: '长期请假' }],
  [
    'a note',
    { ...named, note: ' 发烧 ', enrollmentStatus: 'SUSPENDED' },
    { note: '发烧', enrollmentStatus: 'SUSPENDED' },
  ],
  ['clubs', { ...named, clubTags: [' 合唱团 ', '', 3, '书法社'] }, { clubTags: ['合唱团', '书法社'] }],
  ['too many clubs', { ...named, club_tags: Array(15).fill('社') }, { clubTags: Array(12).fill('社') }],
])('a row with %s', (_, raw, expected) => {
  if (expected === null) expect(normalizeAttendanceRow(raw)).toBeNull();
  else expect(normalizeAttendanceRow(raw)).toMatchObject(expected);
});

const statesOf = (rows: AttendanceRow[]) => rows.map(({ status, dirty }) => [status, dirty]);

test('a roll that nobody has called begins with everybody present, or as the session before ended', () => {
  const away = row({ enrollmentStatus: 'SUSPENDED' });
  const rows = applyDefaultAttendanceStatus([row(), row({ status: 'PRESENT' }), recorded('LATE'), away]);
  expect(statesOf(rows)).toEqual([
    ['PRESENT', true],
    ['PRESENT', false],
    ['LATE', false],
    ['UNKNOWN', false],
  ]);
  // A default PRESENT is dirty yet not notable. The same mark on a suspended student is notable,
  // because no default would have set it. A save sends both, hence two marks.
  const cameToday = updateAttendanceRow(rows[3] as AttendanceRow, { status: 'PRESENT' });
  expect([rows[0] as AttendanceRow, cameToday].map(isNotablyChanged)).toEqual([false, true]);
  expect(buildChangedAttendanceMarks([...rows, cameToday])).toHaveLength(2);

  const ids = ['late', 'leave', 'unsaved', 'absent', 'stranger'];
  const before = [
    recorded('LATE', { studentId: 'late' }),
    recorded('LEAVE', { studentId: 'leave' }),
    row({ studentId: 'unsaved', status: 'LEAVE' }),
    recorded('ABSENT', { studentId: 'absent' }),
    recorded('PRESENT', { studentId: 'suspended since' }),
  ];
  // These start as PRESENT by default, and the session before may still replace that, since
  // freshness is judged by the original status. LATE is not carried over, and the unsaved LEAVE
  // has no record to carry.
  const present = ids.map((studentId) => row({ studentId }));
  const suspended = row({ studentId: 'suspended since', enrollmentStatus: 'SUSPENDED' });
  const fresh = applyDefaultAttendanceStatus([...present, suspended]);
  expect(applyPreviousSessionStatuses(fresh, before).map(({ status }) => status)).toEqual([
    'PRESENT',
    'LEAVE',
    'PRESENT',
    'ABSENT',
    'PRESENT',
    'UNKNOWN',
  ]);
});

test('what is changed back is no change, and only what can be marked is sent', () => {
  const [late] = applyDefaultAttendanceStatus([recorded('LATE', { note: '堵车' })]) as [AttendanceRow];
  const absent = updateAttendanceRow(late, { status: 'ABSENT', note: ' ' });
  expect(buildChangedAttendanceMarks([late, absent])).toEqual([
    { studentId: 's1', status: 'ABSENT', expectedVersion: 1, note: null },
  ]);
  // Dirty is worked out anew from the original status and note, so setting both back clears it.
  expect(updateAttendanceRow(absent, { status: 'LATE', note: '堵车' }).dirty).toBe(false);
  const left = recorded('LEAVE', { hasLeft: true });
  // UNKNOWN and VOID cannot be marked and a student who has left is skipped, so one of four rows
  // remains.
  expect(buildAllAttendanceMarks([row(), recorded('VOID'), left, recorded('PRESENT')])).toHaveLength(1);
});

test('whoever is not expected counts neither as present nor as missing', () => {
  const away = [
    recorded('PRESENT', { enrollmentStatus: 'SUSPENDED' }),
    recorded('PRESENT', { enrollmentStatus: 'LONG_LEAVE' }),
  ];
  // Ten rows: the void one never counts, and each flag that is false brings one away student back,
  // from 7 up to 9.
  const roll = [recorded('VOID'), ...away, recorded('ABSENT'), ...Array(6).fill(recorded('PRESENT'))];
  expect([
    countAttendanceDenominator(roll),
    countAttendanceDenominator(roll, false),
    countAttendanceDenominator(roll, true, false),
    countAttendanceDenominator(roll, false, false),
  ]).toEqual([7, 8, 8, 9]);

  const rules = { excludeSuspended: true, excludeLongLeave: true };
  const rows = applyDefaultAttendanceStatus(roll);
  // 6 of 7 is 85.7 percent, rounded to 86.
  expect(summarizeRoll(rows, rules)).toMatchObject({ present: 6, expected: 7, total: 9, rate: 86 });
  const without = (status: string) => rows.filter((one) => one.status !== status);
  expect(summarizeRoll(without('ABSENT'), rules).rate).toBe(100); // never more
  // Only the void row is left here, so nobody is expected and the rate is still 100.
  expect(summarizeRoll(without('PRESENT').slice(0, 1), rules).rate).toBe(100);
});
