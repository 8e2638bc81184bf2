import { and, count, eq, exists, sql } from 'drizzle-orm';
import { todayIn } from '#core/service/catalogue.ts';
import { calendarDaysUpTo } from '#core/time/school-dates.ts';
import type { Db } from '#service/database/db.ts';
import type { AccountContext } from '#service/request-context.ts';
import {
  COCKPIT_ACTIONS,
  type CockpitMetric,
  type CockpitQuery,
  type CockpitStudentRow,
  type CockpitTodo,
  type RosterOverview,
} from '../contract/roster-overview.ts';
import { sortStudents } from '../model/student-order.ts';
import { matchesStudentQuery } from '../model/student-search.ts';
import { clubNames } from './club-names.ts';
import { isInClass } from './in-class.ts';
import { classes, classMemberships, guardianLinks, students } from './tables.ts';

const STRIP_DAYS = 7;

/** Why a student needs attention. The overview of a class names the kinds, the student's own page says it in words. */
export interface Attention {
  /** As FOLLOWUP_DUE. */
  kind: string;
  title: string;
  reason: string;
  occurredAt?: Date;
  sourceId?: string;
  /** A path of the workbench with its query. */
  deepLink: string;
}

/** What another area knows of a class. */
export interface RosterSection {
  summary?: Partial<RosterOverview['summary']>;
  /** What is to be done today. */
  todo?: CockpitTodo;
  ofStudent: (studentId: string) => {
    row: Partial<CockpitStudentRow>;
    attention?: Attention;
    updatedAt?: Date;
  };
  /** As the rows name it where it changed last: HOMEWORK, ATTENDANCE … */
  source: string;
}

/** Asks the database once for the whole class, or for one student of it. */
export type ReadSection = (
  db: Db,
  ctx: AccountContext,
  classId: string,
  days: string[],
  studentId?: string,
) => Promise<RosterSection>;

const stripDays = ({ account }: AccountContext) => calendarDaysUpTo(todayIn(account.timeZone), STRIP_DAYS);

const withoutGuardian = (classId: string): Attention => ({
  kind: 'GUARDIAN_UNBOUND',
  title: '还没有绑定家长',
  reason: '请在“家校联系”中邀请家长',
  deepLink: `/affairs/parent-contact?classId=${classId}`,
});

/** Whether a child without a parent stands out. In its first weeks a whole class has none. */
async function mostHaveGuardians(db: Db, classId: string): Promise<boolean> {
  const isBound = exists(
    db
      .select()
      .from(guardianLinks)
      .where(and(eq(guardianLinks.studentId, classMemberships.studentId), eq(guardianLinks.status, 'ACTIVE'))),
  );
  const [found] = await db
    .select({ areMost: sql<boolean>`count(*) filter (where ${isBound}) * 2 >= count(*)` })
    .from(classMemberships)
    .where(isInClass(classId));
  return found?.areMost ?? false;
}

const attends = async (db: Db, classId: string, studentId: string) =>
  (await db.$count(classMemberships, and(isInClass(classId), eq(classMemberships.studentId, studentId)))) > 0;

/** Each answers by itself what it finds for one student, by the rules of the overview. */
export function readAttention(
  db: Db,
  ctx: AccountContext,
  sections: ReadSection[],
  { classId, studentId }: { classId: string; studentId: string },
  activeGuardianCount: Promise<number>,
): Promise<Attention | undefined>[] {
  return [
    ...sections.map(
      async (read) => (await read(db, ctx, classId, stripDays(ctx), studentId)).ofStudent(studentId).attention,
    ),
    activeGuardianCount.then(async (found) =>
      found === 0 && (await attends(db, classId, studentId)) && (await mostHaveGuardians(db, classId))
        ? withoutGuardian(classId)
        : undefined,
    ),
  ];
}

export const countActiveGuardians = (db: Db, studentId: string) =>
  db.$count(guardianLinks, and(eq(guardianLinks.studentId, studentId), eq(guardianLinks.status, 'ACTIVE')));

/** Of a student whom no area knows anything of, as one who came today. */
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

async function studentRows(
  db: Db,
  classId: string,
  status: 'ACTIVE' | 'ARCHIVED',
  sections: RosterSection[],
): Promise<CockpitStudentRow[]> {
  const guardians = db
    .select({ count: count() })
    .from(guardianLinks)
    .where(and(eq(guardianLinks.studentId, students.id), eq(guardianLinks.status, 'ACTIVE')));
  const isGuardianExpected = await mostHaveGuardians(db, classId);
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
  return rows.map(({ ownTags, ...row }) => {
    const known = sections.map(({ source, ofStudent }) => ({ source, ...ofStudent(row.studentId) }));
    const latest = known.reduce((a, b) => ((b.updatedAt ?? 0) > (a.updatedAt ?? 0) ? b : a));
    return {
      ...NOTHING_YET,
      ...row,
      ...Object.assign({}, ...known.map((section) => section.row)),
      clubTags: [...new Set([...row.clubMembershipTags, ...ownTags])],
      guardianState: 'READY',
      recentUpdatedAt: latest.updatedAt?.toISOString() ?? null,
      recentUpdatedSource: latest.updatedAt ? latest.source : null,
      attentionKinds: [
        ...known.map(({ attention }) => attention),
        row.activeGuardianCount === 0 && isGuardianExpected && status === 'ACTIVE'
          ? withoutGuardian(classId)
          : undefined,
      ].flatMap((attention) => attention?.kind ?? []),
    };
  });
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
  readSections: ReadSection[],
  classId: string,
  query: CockpitQuery,
): Promise<RosterOverview> {
  const isArchive = query.view === 'ARCHIVED';
  const teachingDays = stripDays(ctx);
  const sections = await Promise.all(readSections.map((read) => read(db, ctx, classId, teachingDays)));
  const [[group], members, archived] = await Promise.all([
    db.select({ name: classes.name, code: classes.code }).from(classes).where(eq(classes.id, classId)),
    studentRows(db, classId, 'ACTIVE', sections), // the figures are those of the class in every view
    isArchive ? studentRows(db, classId, 'ARCHIVED', sections) : [],
  ]);
  const rows = inOrder(
    (isArchive ? archived : members).filter((row) => fits(row, query)),
    query,
  );
  const { page, pageSize } = query;
  const unbound = members.filter((row) => row.activeGuardianCount === 0).length;
  const todos = sections.flatMap(({ todo }) => todo ?? []);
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
      ...Object.assign({}, ...sections.map(({ summary }) => summary)),
    },
    todos: { state: todos.length > 0 ? 'READY' : 'EMPTY', items: todos },
    teachingDays,
    students: rows.slice((page - 1) * pageSize, page * pageSize),
    pagination: { page, pageSize, total: rows.length, totalPages: Math.ceil(rows.length / pageSize) },
  };
}
