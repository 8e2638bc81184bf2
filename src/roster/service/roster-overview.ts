import { and, count, eq, sql } from 'drizzle-orm';
import { calendarDaysUpTo } from '#core/school-dates.ts';
import { todayIn } from '#core/service/catalogue.ts';
import type { Db } from '#service/database/db.ts';
import type { AccountContext } from '#service/request-context.ts';
import {
  COCKPIT_ACTIONS,
  type CockpitMetric,
  type CockpitQuery,
  type CockpitStudentRow,
  type RosterOverview,
} from '../contract/roster-overview.ts';
import { sortStudents } from '../model/student-order.ts';
import { matchesStudentQuery } from '../model/student-search.ts';
import { clubNames } from './club-names.ts';
import { classes, classMemberships, guardianLinks, students } from './tables.ts';

const STRIP_DAYS = 7;

/** What no area answers yet. */
const NOTHING_YET = {
  attendanceState: 'EMPTY',
  attendanceDays: [],
  homeworkState: 'EMPTY',
  homeworkCompletionRate: null,
  pendingSubmitCount: 0,
  revisionRequiredCount: 0,
  awaitingReviewCount: 0,
  growthState: 'EMPTY',
  beanBalance: null,
  followupState: 'EMPTY',
  openFollowupCount: 0,
  recentUpdatedAt: null,
  recentUpdatedSource: null,
} satisfies Partial<CockpitStudentRow>;

async function studentRows(db: Db, classId: string, status: 'ACTIVE' | 'ARCHIVED'): Promise<CockpitStudentRow[]> {
  const guardians = db
    .select({ count: count() })
    .from(guardianLinks)
    .where(and(eq(guardianLinks.studentId, students.id), eq(guardianLinks.status, 'ACTIVE')));
  const rows = await db
    .select({
      studentId: students.id,
      studentNo: students.studentNo,
      fullName: students.fullName,
      gender: students.gender,
      status: students.status,
      enrollmentStatus: students.enrollmentStatus,
      residencyType: students.residencyType,
      classPositions: classMemberships.classPositions,
      membershipVersion: classMemberships.version,
      ownTags: students.clubTags,
      clubMembershipTags: clubNames,
      activeGuardianCount: sql`(${guardians})`.mapWith(Number),
    })
    .from(classMemberships)
    .innerJoin(students, eq(students.id, classMemberships.studentId))
    .where(and(eq(classMemberships.classId, classId), eq(classMemberships.status, status)));
  return rows.map(({ ownTags, ...row }) => ({
    ...NOTHING_YET,
    ...row,
    clubTags: [...row.clubMembershipTags, ...ownTags],
    guardianState: 'READY',
    attentionKinds: row.activeGuardianCount === 0 ? ['GUARDIAN_UNBOUND'] : [],
  }));
}

function fits(row: CockpitStudentRow, { q, view, attendance, homework }: CockpitQuery): boolean {
  const rate = row.homeworkCompletionRate;
  const hasException = row.attendanceDays.some(({ status }) => status !== 'PRESENT' && status !== 'NO_RECORD');
  const homeworkFits =
    homework === 'ALL' ||
    (rate !== null &&
      { BELOW_60: rate < 60, BETWEEN_60_99: rate >= 60 && rate < 100, COMPLETE: rate === 100 }[homework]);
  return (
    matchesStudentQuery(row, q) &&
    (view !== 'ATTENTION' || row.attentionKinds.length > 0) &&
    (attendance === 'ALL' || hasException) &&
    homeworkFits
  );
}

function inOrder(rows: CockpitStudentRow[], { sort, order }: CockpitQuery): CockpitStudentRow[] {
  if (sort !== 'RECENT_UPDATED') return sortStudents(rows, sort, order);
  const direction = order === 'ASC' ? 1 : -1;
  const time = (row: CockpitStudentRow) => Date.parse(row.recentUpdatedAt ?? '') || 0;
  return sortStudents(rows, 'NAME', 'ASC').sort((a, b) => direction * (time(a) - time(b)));
}

const EMPTY: CockpitMetric = { state: 'EMPTY', value: null, total: null };

export async function rosterOverview(
  db: Db,
  ctx: AccountContext,
  classId: string,
  query: CockpitQuery,
): Promise<RosterOverview> {
  const isArchive = query.view === 'ARCHIVED';
  const [[group], members, archived] = await Promise.all([
    db.select({ name: classes.name, code: classes.code }).from(classes).where(eq(classes.id, classId)),
    studentRows(db, classId, 'ACTIVE'), // the figures are those of the class in every view
    isArchive ? studentRows(db, classId, 'ARCHIVED') : [],
  ]);
  const rows = inOrder(
    (isArchive ? archived : members).filter((row) => fits(row, query)),
    query,
  );
  const { page, pageSize } = query;
  const unbound = members.filter((row) => row.activeGuardianCount === 0).length;
  return {
    classGroupId: classId,
    className: group?.name ?? '',
    classCode: group?.code ?? null,
    generatedAt: new Date().toISOString(),
    allowedActions: COCKPIT_ACTIONS,
    summary: {
      attendance: EMPTY,
      homework: EMPTY,
      followups: EMPTY,
      guardianBinding: members.length > 0 ? { state: 'READY', value: unbound, total: members.length } : EMPTY,
    },
    todos: { state: 'EMPTY', items: [] },
    teachingDays: calendarDaysUpTo(todayIn(ctx.account.timeZone), STRIP_DAYS),
    students: rows.slice((page - 1) * pageSize, page * pageSize),
    pagination: { page, pageSize, total: rows.length, totalPages: Math.ceil(rows.length / pageSize) },
  };
}
