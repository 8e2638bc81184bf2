import { DEMO_CLASS_ID } from '#core/guest/demo-class.ts';
import { demoClassStudents } from '#core/guest/demo-data.ts';
import { calendarDaysUpTo, todayIsoDate } from '#core/time/school-dates.ts';
import {
  COCKPIT_ACTIONS,
  type CockpitQuery,
  type CockpitStudentRow,
  type RosterOverview,
} from '../contract/roster-overview.ts';

const MINUTE_MS = 60_000;

/** What a visitor without a session sees: the demo class, with something to look at in every column. */
export function demoRosterOverview(classId: string, query: CockpitQuery): RosterOverview {
  const now = new Date();
  const teachingDays = calendarDaysUpTo(todayIsoDate(), 7);
  // Rows are built before they are filtered, so the index is the place in the full list and a
  // student keeps the same values whatever the filter or page.
  const rows = demoClassStudents(query.view === 'ARCHIVED' ? 'ARCHIVED' : 'ACTIVE')
    .map((student, index) => demoRow(student, index, teachingDays, now))
    .filter((row) => fits(row, query));
  // Pages count from 1: page 2 with 20 rows a page starts at index 20. A page past the end is
  // empty, while the total stays right.
  const start = (query.page - 1) * query.pageSize;
  const id = classId || DEMO_CLASS_ID;
  return {
    classGroupId: id,
    className: '高一（1）班',
    classCode: '2026-G1-01',
    generatedAt: now.toISOString(),
    allowedActions: COCKPIT_ACTIONS,
    summary: {
      attendance: { state: 'READY', value: 39, total: 42 },
      homework: { state: 'READY', value: 6, total: 42 },
      followups: { state: 'READY', value: 3, total: 4 },
      guardianBinding: { state: 'READY', value: 4, total: 42 },
    },
    todos: {
      state: 'READY',
      items: [
        {
          id: 'attendance',
          kind: 'ATTENDANCE',
          title: '今日考勤需要处理',
          count: 3,
          deepLink: `/class/attendance?classId=${id}`,
        },
        {
          id: 'homework-review',
          kind: 'HOMEWORK_REVIEW',
          title: '有作业等待批改',
          count: 5,
          deepLink: `/tasks/assignments?classId=${id}&view=review`,
        },
        {
          id: 'followups',
          kind: 'FOLLOWUP',
          title: '我的跟进事项待处理',
          count: 4,
          deepLink: `/class/followups?classId=${id}`,
        },
      ],
    },
    teachingDays,
    students: rows.slice(start, start + query.pageSize),
    pagination: {
      page: query.page,
      pageSize: query.pageSize,
      total: rows.length,
      totalPages: Math.ceil(rows.length / query.pageSize),
    },
  };
}

type DemoStudent = ReturnType<typeof demoClassStudents>[number];

/** Every n-th student has something of its own, so that no two columns change together. */
function demoRow(student: DemoStudent, index: number, teachingDays: string[], now: Date): CockpitStudentRow {
  // True for each n-th student, starting at `remainder`: `every(7, 6)` picks the indexes 6, 13, 20
  // and so on.
  const every = (n: number, remainder = 0) => index % n === remainder;
  const pendingSubmitCount = every(4) ? 1 : 0;
  const revisionRequiredCount = every(7, 6) ? 1 : 0;
  const activeGuardianCount = every(5, 3) ? 0 : 1;
  // The first match wins, so index 20, divisible by both 4 and 5, gets the single club.
  const clubTags = every(4) ? ['机器人社'] : every(5) ? ['合唱团', '篮球社'] : [];
  // Where one divisor contains another, the larger is tested first: with 3 before 6, no student
  // would reach a rate of 40. Index 6, for example, is male, has a rate of 40, one piece of
  // homework to revise, a late arrival on the third day and 86 + 78 = 164 beans, and was updated
  // 318 minutes ago.
  return {
    studentId: student.id,
    studentNo: student.studentNo,
    fullName: student.fullName,
    gender: every(3) ? 'MALE' : every(3, 1) ? 'FEMALE' : null,
    status: student.status === 'ARCHIVED' ? 'ARCHIVED' : student.provisional ? 'PROVISIONAL' : 'ACTIVE',
    enrollmentStatus: 'ATTENDING',
    residencyType: every(4) ? 'BOARDING' : every(4, 1) ? 'DAY' : null,
    classPositions: every(9) ? ['数学科代表', '英语科代表'] : every(6) ? ['物理科代表'] : [],
    clubTags,
    clubMembershipTags: clubTags,
    membershipVersion: 1,
    attendanceState: 'READY',
    attendanceDays: teachingDays.map((date, day) => ({
      date,
      status: day > 4 && !every(3) ? 'NO_RECORD' : every(7, 6) && day === 2 ? 'LATE' : 'PRESENT',
    })),
    homeworkState: 'READY',
    homeworkCompletionRate: every(6) ? 40 : every(3) ? 80 : 100,
    pendingSubmitCount,
    revisionRequiredCount,
    awaitingReviewCount: every(5, 1) ? 1 : 0,
    growthState: 'READY',
    beanBalance: 86 + 13 * index,
    followupState: 'READY',
    openFollowupCount: every(6, 2) ? 1 : 0,
    guardianState: 'READY',
    activeGuardianCount,
    recentUpdatedAt: new Date(now.getTime() - 53 * index * MINUTE_MS).toISOString(),
    recentUpdatedSource: every(2) ? 'HOMEWORK' : 'ATTENDANCE',
    attentionKinds: [
      ...(pendingSubmitCount + revisionRequiredCount > 0 ? ['HOMEWORK_ACTIONABLE'] : []),
      ...(activeGuardianCount === 0 ? ['GUARDIAN_UNBOUND'] : []),
    ],
  };
}

/**
 * A row has to pass all four filters. The search text is matched, with regard to case, against
 * name and number joined together, and an empty one matches everybody.
 */
function fits(row: CockpitStudentRow, { q, view, attendance, homework }: CockpitQuery): boolean {
  // A missing rate counts as 0 and so falls under `BELOW_60`.
  const rate = row.homeworkCompletionRate ?? 0;
  // Each possible choice is worked out and the query picks one by its key: a rate of 80 fits `ALL`
  // and `BETWEEN_60_99` only.
  const homeworkFits = {
    ALL: true,
    BELOW_60: rate < 60,
    BETWEEN_60_99: rate >= 60 && rate < 100,
    COMPLETE: rate === 100,
  };
  // A day without a record is no exception; otherwise most rows would pass for their last two days
  // alone.
  const hasException = row.attendanceDays.some(({ status }) => status !== 'PRESENT' && status !== 'NO_RECORD');
  return (
    `${row.fullName}${row.studentNo}`.includes(q) &&
    (view !== 'ATTENTION' || row.attentionKinds.length > 0) &&
    (attendance === 'ALL' || hasException) &&
    homeworkFits[homework]
  );
}
