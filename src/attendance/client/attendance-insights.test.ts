/*
 * Checks how attendance answers are read: loosely written sessions and rows are brought into one
 * form, and unusable ones are dropped instead of failing the whole list.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { DEMO_CLASS_ID } from '#core/guest/demo-class.ts';
import { setGuestPreview } from '#core/guest/guest-preview.ts';
import { openTab } from '#core/testing.ts';
import { attentionDetail, attentionRanking } from '../contract/insights.ts';
import { needsAttention } from '../model/attendance-attention.ts';
import { fetchAttendanceAttention, fetchStudentAttentionDetail } from './attendance-attention.ts';
import { fetchAttendanceSessions } from './attendance-insights.ts';

// Guest preview and the stubbed `fetch` are shared by the tests; left standing, they would decide
// the next one's answers.
afterEach(() => {
  setGuestPreview(false);
  vi.unstubAllGlobals();
});

test('the sessions of a day are read once each, however they are written', async () => {
  // Five entries leave two: the repeated "morning" counts once, the record gives its trimmed key,
  // and the number and the empty string fall away.
  const data = ['morning', { session_key: ' 晚自习 ' }, 'morning', 3, ''];
  vi.stubGlobal('fetch', async () => Response.json({ ok: true, data }));
  expect(await fetchAttendanceSessions('c1', '2026-09-01')).toEqual(['morning', '晚自习']);
});

const entry = { student_id: 's1', full_name: '陈思远', anomaly_index: '1.5', exception_count: 1 };

// Each row holds the fields laid over `entry`, whether long leave is hidden, and whether the
// student is then shown. The last two rows differ only in that switch.
test.each([
  [{}, true, true],
  [{ exception_count: 0 }, true, false],
  [{ enrollmentStatus: 'suspended' }, false, false],
  [{ enrollment_status: 'LONG_LEAVE' }, true, false],
  [{ enrollment_status: 'LONG_LEAVE' }, false, true],
])('in the ranking, a student with %o; long leave hidden: %s', (fields, hideLongLeave, isShown) => {
  const [read] = attentionRanking.parse([{ ...entry, ...fields }]);
  // The index arrives as the string "1.5" and is read as a number; a late count that wasn't sent
  // becomes 0.
  expect(read).toMatchObject({ studentId: 's1', anomalyIndex: 1.5, lateCount: 0 });
  expect(read && needsAttention(read, hideLongLeave)).toBe(isShown);
});

test('a row that says too little is left out', () => {
  expect(attentionRanking.parse([{ ...entry, anomaly_index: undefined }])).toEqual([]);
  const record = { attendance_date: '2026-09-01', session_key: ' morning ', status: 'late' };
  expect(attentionDetail.parse([record])).toMatchObject([{ sessionKey: 'morning', status: 'LATE', note: '' }]);
  for (const fields of [{ attendance_date: '2026-9-1' }, { session_key: ' ' }, { status: 'PRESENT' }]) {
    // One field is spoilt at a time over a record that passed above, so each is enough by itself
    // to drop the row.
    expect(attentionDetail.parse([{ ...record, ...fields }])).toEqual([]);
  }
});

test('a guest sees a ranking of the demo class and what is behind it', async () => {
  openTab();
  setGuestPreview(true);
  const ranking = await fetchAttendanceAttention(DEMO_CLASS_ID);
  expect(ranking.slice(0, 5).map(({ anomalyIndex }) => anomalyIndex)).toEqual([5, 2, 1, 1, 0]);
  const detail = await fetchStudentAttentionDetail(DEMO_CLASS_ID, ranking[0]?.studentId ?? '');
  // `slice(8)` leaves the day of a YYYY-MM-DD date, so this expects seven days, latest first.
  expect(detail.map(({ attendanceDate }) => attendanceDate.slice(8))).toEqual([
    '07',
    '06',
    '05',
    '04',
    '03',
    '02',
    '01',
  ]);
});
