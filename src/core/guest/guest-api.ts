/*
 * Answers a guest's API reads in the browser's stead of a server: the pathname of the request is
 * tried against `answers` from the top, and the first match builds the data, which goes out in an
 * `ok` envelope. A path that nothing matches gets the 403 refusal. Most student data is derived
 * from the position in `demoClassStudents()`, so seats, balances and submissions agree on who is
 * who. Dates are computed per request, while `periods` is one constant shared by several answers.
 */
import { shanghaiToday } from '#core/time/school-dates.ts';
import { DEMO_CLASS_ID, demoClasses } from './demo-class.ts';
import { demoClassStudents } from './demo-data.ts';
import { guestRefusal } from './guest-preview.ts';

/** What a guest's page reads in place of the service's answers, all around the demo class. */
interface GuestAnswer {
  /**
   * Gets the bare pathname, so a query never influences the choice.
   */
  matches: (path: string) => boolean;
  /**
   * Runs only after its own `matches` succeeded; `submissions` is the one that reads the path.
   */
  data: (path: string) => unknown;
  /** The first three answers carry no version. */
  hasNoETag?: true;
}

const is = (exact: string) => (path: string) => path === exact;
const endsWith = (end: string) => (path: string) => path.endsWith(end);

/**
 * Compared with the last path segment, whatever stands before it. An entry that answers one of
 * these names with real rows must come earlier in `answers`, as the one for `growth-balances`
 * does.
 */
const EMPTY_LISTS = new Set([
  'holidays',
  'timetable-overrides',
  'countdowns',
  'followups',
  'growth-balances',
  'growth-rules',
  'growth-transactions',
  'announcements',
  'exams',
  'subjects',
  'timetable-classes',
  'rewards',
  'redemptions',
  'reward-schemes',
  'pet-profiles',
  'pet-entitlements',
  'pet-requests',
  'growth-evaluation-summary',
]);

/** The first that matches answers. */
const answers: readonly GuestAnswer[] = [
  { matches: endsWith('/seating-plan'), data: seatingPlan, hasNoETag: true },
  { matches: is('/api/kelvo/v1/daily-work/context'), data: dailyWorkContext, hasNoETag: true },
  { matches: endsWith('/growth-balances'), data: growthBalances, hasNoETag: true },
  { matches: is('/api/kelvo/v1/personal/tasks'), data: () => ({ version: 1, items: [todo()] }) },
  {
    matches: is('/api/kelvo/v1/personal/timetable'),
    data: () => ({ version: 1, entries: lessons(), schools: [demoSchool] }),
  },
  { matches: is('/api/kelvo/v1/preferences'), data: () => ({ items: [] }) },
  { matches: endsWith('/exams/waiting'), data: () => ({ exams: [], hasExams: false, canView: true }) },
  { matches: is('/api/checkin/context'), data: checkinContext },
  { matches: is('/api/checkin/tasks'), data: () => ({ items: tasks() }) },
  { matches: (path) => /\/checkin\/tasks\/[^/]+\/submissions$/.test(path), data: submissions },
  { matches: endsWith('/collaborators'), data: () => ({ items: [] }) },
  { matches: is('/api/kelvo/v1/school-calendar/periods'), data: () => periods },
  { matches: is('/api/kelvo/v1/school-calendar/config'), data: () => null },
  { matches: (path) => EMPTY_LISTS.has(path.slice(path.lastIndexOf('/') + 1)), data: () => [] },
  { matches: is('/api/kelvo/v1/calendar/events'), data: () => ({ events: [], sources: [] }) },
  { matches: is('/api/notifications'), data: () => ({ items: [], unreadCount: 0, total: 0 }) },
];

export function guestApiResponse(target: string): Response {
  // The base only lets a relative target be parsed. The query is dropped here:
  // `/api/kelvo/v1/calendar/events?from=1&to=2` is matched as `/api/kelvo/v1/calendar/events`.
  const path = new URL(target, 'http://guest.invalid').pathname;
  const answer = answers.find(({ matches }) => matches(path));
  if (!answer) return guestRefusal();
  // The inner quotes belong to the ETag's syntax. The version is constant, even for answers whose
  // dates change.
  const headers: HeadersInit = answer.hasNoETag ? {} : { ETag: '"1"' };
  // A `null` from `data` stays in the body as `"data":null`, which is what the school calendar's
  // config answers.
  return new Response(JSON.stringify({ ok: true, data: answer.data(path) }), { headers });
}

/**
 * A function, so the demo class is looked up when an answer is built and not on import. Without a
 * class the name is empty.
 */
const className = () => demoClasses()[0]?.name ?? '';

function dailyWorkContext() {
  return [
    {
      organization_id: 'demo-school',
      organization_name: '演示班级',
      can_manage_points: true,
      can_manage_attendance: true,
      can_manage_org_rules: false,
    },
  ];
}

/**
 * The figures rise by one per student: the first has 20 and 5, the twelfth 31 and 16.
 */
function growthBalances() {
  return demoClassStudents().map((student, index) => ({
    student_id: student.id,
    student_no: student.studentNo,
    full_name: student.fullName,
    gender: student.gender,
    growth_value_balance: 20 + index,
    bean_balance: 5 + index,
  }));
}

/**
 * `dueOn` is the day in China but `createdAt` a UTC instant, so the two can show different dates:
 * at 16:30 UTC on 1 March the task is due on 2 March.
 */
function todo() {
  return {
    id: 'demo-todo-001',
    title: '准备明日课堂材料',
    dueOn: shanghaiToday(),
    priority: 'P2',
    category: '备课',
    completed: false,
    createdAt: new Date().toISOString(),
    classId: DEMO_CLASS_ID,
    className: className(),
    attachments: [],
  };
}

const periods = [
  { periodNo: 1, label: '第1节', startTime: '08:00', endTime: '08:45', dayPart: 'MORNING' },
  { periodNo: 2, label: '第2节', startTime: '09:00', endTime: '09:45', dayPart: 'MORNING' },
  { periodNo: 3, label: '第3节', startTime: '10:00', endTime: '10:45', dayPart: 'MORNING' },
  { periodNo: 4, label: '第4节', startTime: '14:00', endTime: '14:45', dayPart: 'AFTERNOON' },
];

const demoSchool = { accountId: 'demo-school', isHome: true, classIds: [], term: null, periods, overrides: [] };

/**
 * Paired with `periods` by index, so both lists need the same length and order.
 */
const lessonTitles = ['语文', '数学', '英语', '班会'];

function lessons() {
  // Five days of four periods make 20 lessons. Ids count from 0 but `dayOfWeek` and `periodNo`
  // from 1: the last one is `demo-lesson-4-3`, on day 5 in period 4. The lessons have no times of
  // their own; those stand in the periods sent along with the school.
  return [1, 2, 3, 4, 5].flatMap((dayOfWeek) =>
    periods.map(({ periodNo, label }, index) => ({
      id: `demo-lesson-${dayOfWeek - 1}-${index}`,
      periodNo,
      label,
      startTime: null,
      endTime: null,
      kind: 'WEEKLY',
      scopeKind: 'UNBOUND',
      title: lessonTitles[index],
      subject: lessonTitles[index],
      dayOfWeek,
      classGroupId: null,
      classNameSnapshot: className(),
      color: '#20b98b',
      weekParity: 'ALL',
    })),
  );
}

function checkinContext() {
  return {
    classes: demoClasses().map((record) => ({
      ...record,
      role: 'OWNER',
      groupType: 'CLASS',
      access: 'MANAGE',
      canDelegate: false,
    })),
  };
}

function tasks() {
  const today = shanghaiToday();
  // The stats are written by hand and must agree with `submissions`, which marks the first 8 of
  // the 12 students as submitted: 8 / 12 is 67 percent, rounded.
  const assignment = {
    id: 'demo-task-001',
    classId: DEMO_CLASS_ID,
    name: '语文课后练习（演示）',
    description: '阅读课文并完成课后练习',
    taskType: 'ASSIGNMENT',
    assignmentType: 'ENTITY' as string | null,
    status: 'IN_PROGRESS',
    lifecycleStatus: 'PUBLISHED',
    mode: 'ONE_CLICK',
    version: 1,
    startsAt: `${today}T00:00:00Z`,
    dueAt: `${today}T23:59:00Z`,
    stats: { studentCount: 12, submittedCount: 8, notSubmittedCount: 4, completionRate: 67 },
  };
  // Laid over the assignment, so dates, status and stats stay the same for both tasks.
  const reading = { id: 'demo-task-002', name: '每日阅读（演示）', taskType: 'TASK', assignmentType: null };
  // `as const` makes this a tuple, so that `submissions` can take the first task without checking
  // for undefined.
  return [assignment, { ...assignment, ...reading }] as const;
}

function submissions(path: string) {
  const [task] = tasks();
  // The leading slash yields an empty first part, which puts the id at index 4. Any id is accepted
  // and echoed, so the answer fits whichever task was asked for.
  const taskId = path.split('/')[4]; // /api/checkin/tasks/<id>/submissions
  return {
    task: { ...task, id: taskId },
    submissions: demoClassStudents().map(({ id, fullName, studentNo }, index) => ({
      student: { id, name: fullName, studentNo },
      studentId: id,
      studentName: fullName,
      fullName,
      studentNo,
      status: index < 8 ? 'SUBMITTED' : 'PENDING',
      assignmentStatus: index < 8 ? 'COMPLETED' : 'UNRECORDED',
      version: 1,
      assignmentVersion: 1,
      attachments: [],
    })),
  };
}

function seatingPlan() {
  const now = new Date().toISOString();
  // Read once for both seats and assignments: the shared index forms the `seat-` ids that join
  // them.
  const students = demoClassStudents();
  return {
    id: '00000000-0000-4000-8000-000000000001',
    createdAt: now,
    updatedAt: now,
    classId: DEMO_CLASS_ID,
    version: 1,
    plan: {
      contractVersion: 'class-seating-plan-v1',
      layout: {
        layoutVersionId: 'guest-layout',
        width: 4,
        height: 3,
        seats: students.map((_, index) => {
          // Fills the rows from left to right. Index 6 gives x = 2 and y = 1, hence row 2 and
          // column 3. The 4 must equal `width`, and 4 by 3 holds just the twelve students.
          const [x, y] = [index % 4, Math.floor(index / 4)];
          const place = { seatId: `seat-${index}`, x, y, row: y + 1, column: x + 1 };
          return { ...place, active: true, orientation: 'front', zone: 'main', groupId: null };
        }),
      },
      generation: {
        seed: 1,
        strategy: { id: 'manual', version: '1' },
        solverVersion: 'manual-v1',
        profileSnapshotId: null,
        assignments: students.map(({ id }, index) => ({
          studentId: id,
          seatId: `seat-${index}`,
          locked: false,
          source: 'fixed-seat',
        })),
        satisfiedConstraints: [],
        softViolations: [],
        explanations: [],
      },
    },
  };
}
