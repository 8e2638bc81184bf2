/*
 * Fetches the overview of a class page by page and checks it before use. An answer for another
 * class or without its main lists is refused whole, while gaps within a student's row are filled
 * with defaults. The whole-roster read is built from the single-page read, so guest data, checks
 * and defaults apply to its pages too.
 */
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { isRecord } from '#core/is-record.ts';
import { createDataClient } from '#core/request/data-client.ts';
import type { CockpitQuery, CockpitStudentRow, RosterOverview } from '../contract/roster-overview.ts';

/**
 * The fixed order gives equal queries the same address, however their objects were built.
 */
const REQUEST_ORDER = ['view', 'attendance', 'homework', 'sort', 'order', 'page', 'pageSize'] as const;

/** `report` is told of a failure in place of the usual message. */
export async function getRosterOverview(
  classId: string,
  query: CockpitQuery,
  signal?: AbortSignal,
  report?: (error: unknown) => void,
): Promise<RosterOverview> {
  if (isGuestPreview()) {
    const { demoRosterOverview } = await import('./demo-roster-overview.ts');
    return demoRosterOverview(classId, query);
  }
  // Each of these names is sent, so the query must hold them all: `String` would write a missing
  // one as the text `undefined`.
  const parameters = new URLSearchParams(REQUEST_ORDER.map((name) => [name, String(query[name])]));
  // An empty search is left out of the address, not sent as `q=`.
  if (query.q) parameters.set('q', query.q);
  const path = `/api/kelvo/v1/student-profile/classes/${encodeURIComponent(classId)}/roster-overview`;
  const request = createDataClient('班级运营驾驶舱暂时不可用', report);
  const answer = await request(`${path}?${parameters}`, { signal });
  if (!isOverviewOf(classId, answer)) throw new Error('班级运营驾驶舱返回格式无效');
  return { ...answer, students: answer.students.map(completeRow) };
}

function isOverviewOf(classId: string, answer: unknown): answer is RosterOverview {
  return (
    isRecord(answer) &&
    answer.classGroupId === classId &&
    Array.isArray(answer.allowedActions) &&
    Array.isArray(answer.students)
  );
}

const listOrNone = <Entry>(value: Entry[]): Entry[] => (Array.isArray(value) ? value : []);

/**
 * Lets users of a row loop over its lists without checks: a list that came as null becomes `[]`. A
 * version that is no safe integer, such as `"3"` or 2.5, becomes 0.
 */
function completeRow(row: CockpitStudentRow): CockpitStudentRow {
  return {
    ...row,
    classPositions: listOrNone(row.classPositions),
    clubTags: listOrNone(row.clubTags),
    clubMembershipTags: listOrNone(row.clubMembershipTags),
    attendanceDays: listOrNone(row.attendanceDays),
    attentionKinds: listOrNone(row.attentionKinds),
    membershipVersion: Number.isSafeInteger(row.membershipVersion) ? row.membershipVersion : 0,
  };
}

/**
 * The page asked for, and when there are more, all following ones in its place: the search and the letter index
 * work on what is loaded. One page named by the address stays one page.
 */
export async function getWholeRosterOverview(
  classId: string,
  query: CockpitQuery,
  signal?: AbortSignal,
  report?: (error: unknown) => void,
): Promise<RosterOverview> {
  const overview = await getRosterOverview(classId, query, signal, report);
  if (query.page > 1) return overview;
  const students = [...overview.students];
  // With `totalPages` 3, pages 2 and 3 are read one after the other, which keeps the rows in the
  // service's order. The count comes from the first page, and one failed page fails the whole
  // read.
  for (let page = 2; page <= overview.pagination.totalPages; page += 1) {
    students.push(...(await getRosterOverview(classId, { ...query, page }, signal, report)).students);
  }
  // Only `students` is joined; `pagination` and the rest still describe the first page.
  return { ...overview, students };
}
