import { defaultAttendanceSession } from '#attendance/model/attendance-sessions.ts';
import { shanghaiToday } from '#core/time/school-dates.ts';
import { OF_TERM, RECENT_HOMEWORK, type TasksAsked, taskListPath } from '#grades/contract/task-lists.ts';
import { type CalendarViewMode, viewRange } from '#shell/calendar/calendar-events.ts';
import { PREFERENCES_AT_START } from '#shell/preferences/model/preference-keys.ts';
import { panoramaPath } from '#student_profile/contract.ts';
import { commentTermOf } from '#student_profile/model/comment-term.ts';

const CLASSES = '/api/kelvo/v1/roster/classes';
const DAILY_WORK = '/api/kelvo/v1/daily-work';
const tasksAsked = (asked: TasksAsked) => taskListPath(':classId', asked);
const EXAMS = '/api/kelvo/v1/grades/exams';

/** What the frame reads on every page, by the addresses of its clients. */
const FRAME = [CLASSES, PREFERENCES_AT_START, '/api/notifications?limit=100', '/api/core/invitations'];

/** Of the class with which the page opens. */
const OF_CLASS = `${CLASSES}/:classId`;
const rollOf = (day: string, sessionKey: string) =>
  `${DAILY_WORK}/classes/:classId/attendance?date=${day}&sessionKey=${sessionKey}`;

const GROWTH = [
  'context',
  'growth-rules?classId=:classId&includeRetired=true',
  ...[
    'growth-balances',
    'rewards',
    'redemptions?limit=100',
    'reward-schemes',
    'pet-profiles',
    'pet-entitlements',
    'pet-requests',
    'pet-island',
  ].map((list) => `classes/:classId/${list}`),
].map((read) => `${DAILY_WORK}/${read}`);

const STUDENTS = `${OF_CLASS}/students?status=ACTIVE`;
const BEHAVIOR_STATS = `${DAILY_WORK}/classes/:classId/behavior-stats`;
const BALANCES = `${DAILY_WORK}/classes/:classId/growth-balances`;

const SCHOOL_CALENDAR = '/api/kelvo/v1/school-calendar';
const PERSONAL_TIMETABLE = ['/api/kelvo/v1/personal/timetable', '/api/kelvo/v1/personal/timetable-classes'];

const PERSONAL_TASKS = '/api/kelvo/v1/personal/tasks';
const eventsOf = (view: CalendarViewMode) =>
  `/api/kelvo/v1/calendar/events?${new URLSearchParams(viewRange(shanghaiToday(), view))}`;

function ofStudent(studentId: string) {
  const record = `/api/kelvo/v1/roster/students/${studentId}`;
  return [record, `${record}/profile/summary`, panoramaPath(studentId, commentTermOf())];
}

/** What the page at `path` reads as soon as it opens. `:classId` stands for the class that it shows first. */
export function firstReads(path: string): string[] {
  const today = shanghaiToday();
  if (path === '/workbench/class/roster') {
    const overview = 'view=ALL&attendance=ALL&homework=ALL&sort=STUDENT_NO&order=ASC&page=1&pageSize=100';
    const ofClass = `/api/kelvo/v1/student-profile/classes/:classId/roster-overview?${overview}`;
    return [...FRAME, CLASSES, `${OF_CLASS}/context`, ofClass, tasksAsked(RECENT_HOMEWORK)];
  }
  if (path === '/workbench/class/attendance') {
    const roll = rollOf(today, defaultAttendanceSession('Asia/Shanghai'));
    return [...FRAME, CLASSES, `${OF_CLASS}/context`, roll, `${OF_CLASS}/seating-plan`];
  }
  if (path === '/workbench/tools/seating') {
    const ofClass = ['context', 'students?status=ACTIVE', 'seating-plan'].map((read) => `${OF_CLASS}/${read}`);
    return [...FRAME, CLASSES, ...ofClass];
  }
  if (path === '/workbench/growth/evaluate' || path === '/workbench/growth/rewards') {
    return [...FRAME, CLASSES, ...GROWTH, `${OF_CLASS}/seating-plan`];
  }
  if (path === '/workbench/growth/behavior') {
    return [...FRAME, CLASSES, `${DAILY_WORK}/context`, STUDENTS, BALANCES];
  }
  if (path === '/workbench/growth/behavior-stats') {
    const chores = `${DAILY_WORK}/classes/:classId/service-task-stats`;
    return [...FRAME, CLASSES, `${SCHOOL_CALENDAR}/config?classId=:classId`, STUDENTS, BEHAVIOR_STATS, chores];
  }
  if (path === '/workbench/growth/reports') {
    const health = `${DAILY_WORK}/classes/:classId/attendance-health?startDate=${today}&endDate=${today}`;
    const homework = tasksAsked({ dueFrom: today, dueTo: today });
    return [...FRAME, CLASSES, STUDENTS, health, homework, BEHAVIOR_STATS, `${BALANCES}?period=TODAY`];
  }
  // Not the chart: what a reloaded page has just saved may still be on its way.
  if (path === '/workbench/class/cadres') return [...FRAME, CLASSES, `${OF_CLASS}/context`, STUDENTS];
  if (path === '/workbench/growth/term-comments') {
    const comments = `${DAILY_WORK}/classes/:classId/term-comments?${new URLSearchParams(commentTermOf())}`;
    return [...FRAME, CLASSES, `${DAILY_WORK}/context`, `${OF_CLASS}/context`, comments];
  }
  if (path === '/workbench/class/dormitory' || path === '/workbench/tools/random-picker') {
    return [...FRAME, CLASSES, STUDENTS];
  }
  if (path === '/workbench/tools/duty') {
    return [...FRAME, CLASSES, '/api/kelvo/v1/duty-rosters/context?classId=:classId'];
  }
  if (path === '/workbench/class/followups') {
    const followups = `${DAILY_WORK}/classes/:classId/followups?status=`;
    return [...FRAME, CLASSES, `${OF_CLASS}/context`, `${followups}IN_PROGRESS`, `${followups}DONE`];
  }
  if (path === '/workbench/affairs/parent-contact') {
    const lists = ['guardian-campaigns?includeClosed=false', 'guardian-claims?status=PENDING', 'guardian-coverage'];
    const policies = ['guardian.invite.defaultExpiresInHours', 'guardian.visibleScopes'];
    return [
      ...FRAME,
      CLASSES,
      STUDENTS,
      ...lists.map((list) => `${DAILY_WORK}/classes/:classId/${list}`),
      ...policies.map((policy) => `${DAILY_WORK}/policies/${policy}`),
    ];
  }
  if (path === '/workbench/class/collaboration') {
    return [...FRAME, CLASSES, '/api/teacher-collaboration/classes/:classId/context'];
  }
  if (path === '/workbench/tools/timetable') {
    const ofItsSchool = ['config', 'holidays', 'periods', 'timetable-overrides'].map(
      (read) => `${read}?classId=:classId`,
    );
    const reads = ['classes/:classId/timetable', ...ofItsSchool].map((read) => `${SCHOOL_CALENDAR}/${read}`);
    return [...FRAME, CLASSES, `${OF_CLASS}/context`, ...reads];
  }
  if (path === '/workbench/tools/personal-timetable') return [...FRAME, CLASSES, ...PERSONAL_TIMETABLE];
  if (path === '/workbench/tools/calendar') {
    return [...FRAME, eventsOf('month'), '/api/kelvo/v1/calendar/subscription'];
  }
  if (path === '/workbench/affairs/todo-calendar') return [...FRAME, CLASSES, PERSONAL_TASKS, eventsOf('week')];
  if (path === '/workbench/projects') return [...FRAME, '/api/kelvo/v1/clubs?status=ACTIVE&limit=100&offset=0'];
  if (path === '/workbench/tools/courseware') return [...FRAME, '/api/kelvo/v1/courseware'];
  if (path === '/workbench/resources') return [...FRAME, CLASSES, '/api/kelvo/v1/public-resources/mine'];
  if (path === '/workbench/class/everyone') {
    return [...FRAME, CLASSES, `${OF_CLASS}/context`, STUDENTS, `${DAILY_WORK}/classes/:classId/service-tasks`];
  }
  if (path === '/workbench/class/run-exercise') {
    const leavePlans = `${DAILY_WORK}/classes/:classId/attendance-leave-plans`;
    return [...FRAME, CLASSES, STUDENTS, leavePlans, rollOf(today, 'morning')];
  }
  if (path === '/workbench/tools/display') {
    // Not the displays: their answer tells the service's time, by which they are online.
    const reads = ['viewer-tokens', 'quiet-schedule', 'auto-photo-schedule'];
    return [...FRAME, CLASSES, ...reads.map((read) => `${DAILY_WORK}/classes/:classId/${read}`)];
  }
  if (path === '/workbench/data/grades') return [...FRAME, '/api/kelvo/v1/grades/context', EXAMS];
  if (path === '/workbench/tasks/assignments') {
    const rolls = ['morning', 'afternoon', 'evening'].map((sessionKey) => rollOf(today, sessionKey));
    return [...FRAME, CLASSES, '/api/checkin/context', tasksAsked(OF_TERM), ...rolls];
  }
  const [, studentId] = /^\/workbench\/class\/roster\/([\w-]+)$/.exec(path) ?? [];
  if (studentId) return [...FRAME, CLASSES, ...ofStudent(studentId)];
  if (path !== '/workbench/') return FRAME;
  const { from: dueFrom, to: dueTo } = viewRange(today, 'week');
  const ofClass = [`${OF_CLASS}/context`, rollOf(today, 'morning'), tasksAsked({ dueFrom, dueTo })];
  const dashboard = [PERSONAL_TASKS, eventsOf('week'), ...ofClass, `${EXAMS}/waiting`];
  // The classes are read for the account that is tried at the start, and again for the one then selected; the preferences
  // once more for the timetable, whose switches have an owner of their own.
  return [...FRAME, CLASSES, ...dashboard, ...PERSONAL_TIMETABLE, PREFERENCES_AT_START];
}
