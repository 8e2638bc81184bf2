/*
 * Turns the address of a workbench page into the list of API paths that the page will ask for.
 * `firstReads` puts the frame's paths first and then adds those that `PAGES` lists for the page,
 * or those of one student when the address names one. Entries that hold a day or a term are
 * functions, run at each call. Paths may carry the literal `:classId`; `firstAnswers` asks for
 * those without it first, finds the class to show among the answers, and only then fills it in. It
 * replaces one occurrence per path, so a path must not hold the placeholder twice.
 */
import { defaultAttendanceSession } from '#attendance/model/attendance-sessions.ts';
import { shanghaiToday } from '#core/time/school-dates.ts';
import { CHECKIN, OF_TERM, RECENT_HOMEWORK, type TasksAsked, taskListPath } from '#grades/contract/task-lists.ts';
import { type CalendarViewMode, viewRange } from '#shell/calendar/calendar-events.ts';
import { PREFERENCES_AT_START } from '#shell/preferences/model/preference-keys.ts';
import { panoramaPath, STUDENT_PROFILE } from '#student_profile/contract.ts';
import { commentTermOf } from '#student_profile/model/comment-term.ts';

/**
 * `shownClass` finds the class list by this exact address. If the two came apart, it would find no
 * class, and no path with `:classId` would be asked.
 */
const CLASSES = '/api/kelvo/v1/roster/classes';
const DAILY_WORK = '/api/kelvo/v1/daily-work';
/**
 * The placeholder goes in where an id belongs and must come out unencoded, since `firstAnswers`
 * searches the path for the literal `:classId`.
 */
const tasksAsked = (asked: TasksAsked) => taskListPath(':classId', asked);
const EXAMS = '/api/kelvo/v1/grades/exams';

/** What the frame reads on every page, by the addresses of its clients. */
const FRAME = [CLASSES, PREFERENCES_AT_START, '/api/notifications?limit=100', '/api/core/invitations'];

/** Of the class with which the page opens. */
const OF_CLASS = `${CLASSES}/:classId`;
const CONTEXT = `${OF_CLASS}/context`;
const STUDENTS = `${OF_CLASS}/students?status=ACTIVE`;
const SEATING_PLAN = `${OF_CLASS}/seating-plan`;
/**
 * Both values enter the query as they are. For the session `morning` the path ends in
 * `&sessionKey=morning`.
 */
const rollOf = (day: string, sessionKey: string) =>
  `${DAILY_WORK}/classes/:classId/attendance?date=${day}&sessionKey=${sessionKey}`;

/**
 * Holds no `:classId`, so it is asked along with the account's own reads, before a class is known.
 */
const DAILY_WORK_CONTEXT = `${DAILY_WORK}/context`;
/**
 * A read may bring its own query, as `redemptions?limit=100` does, because the class stands in the
 * path before it.
 */
const dailyWorkOf = (...reads: string[]) => reads.map((read) => `${DAILY_WORK}/classes/:classId/${read}`);
const GROWTH = [
  DAILY_WORK_CONTEXT,
  `${DAILY_WORK}/growth-rules?classId=:classId&includeRetired=true`,
  ...dailyWorkOf('growth-balances', 'rewards', 'redemptions?limit=100', 'reward-schemes'),
  ...dailyWorkOf('pet-profiles', 'pet-entitlements', 'pet-requests', 'pet-island'),
];

const SCHOOL_CALENDAR = '/api/kelvo/v1/school-calendar';
/**
 * Here the class is the query itself, so a read must be a bare name: a second `?` would spoil the
 * address.
 */
const ofItsSchool = (...reads: string[]) => reads.map((read) => `${SCHOOL_CALENDAR}/${read}?classId=:classId`);
const PERSONAL_TIMETABLE = ['/api/kelvo/v1/personal/timetable', '/api/kelvo/v1/personal/timetable-classes'];

const PERSONAL_TASKS = '/api/kelvo/v1/personal/tasks';
/**
 * The fields of the range become the query's parameters. The day is taken when this is called, so
 * a page that uses it must be a function in `PAGES`.
 */
const eventsOf = (view: CalendarViewMode) =>
  `/api/kelvo/v1/calendar/events?${new URLSearchParams(viewRange(shanghaiToday(), view))}`;

/** What each page reads beside the frame. One with a day in it is worked out anew: the service runs past midnight. */
const PAGES: Record<string, string[] | (() => string[])> = {
  '/': () => {
    const today = shanghaiToday();
    // The range's `from` and `to` are renamed to the due dates that the task list is asked by; the
    // roll below uses the same `today`.
    const { from: dueFrom, to: dueTo } = viewRange(today, 'week');
    const ofClass = [CONTEXT, rollOf(today, 'morning'), tasksAsked({ dueFrom, dueTo })];
    // The classes are read for the account that is tried at the start, and again for the one then selected; the
    // preferences once more for the timetable, whose switches have an owner of their own.
    const twice = [...PERSONAL_TIMETABLE, PREFERENCES_AT_START];
    // Repeats are kept on purpose. `CLASSES` is in the frame too, so it stands twice in the
    // result; `firstAnswers` fetches it once and returns the answer at both places.
    return [CLASSES, PERSONAL_TASKS, eventsOf('week'), ...ofClass, `${EXAMS}/waiting`, ...twice];
  },
  '/class/roster': [
    CLASSES,
    CONTEXT,
    `${STUDENT_PROFILE}/classes/:classId/roster-overview?view=ALL&attendance=ALL&homework=ALL&sort=STUDENT_NO&order=ASC&page=1&pageSize=100`,
    tasksAsked(RECENT_HOMEWORK),
  ],
  '/class/attendance': () => {
    // Day and session are both worked out at the call, so neither stays at what it was when the
    // service started.
    const roll = rollOf(shanghaiToday(), defaultAttendanceSession('Asia/Shanghai'));
    return [CLASSES, CONTEXT, roll, SEATING_PLAN];
  },
  // Not the chart: what a reloaded page has just saved may still be on its way.
  '/class/cadres': [CLASSES, CONTEXT, STUDENTS],
  '/class/dormitory': [CLASSES, STUDENTS],
  '/class/everyone': [CLASSES, CONTEXT, STUDENTS, ...dailyWorkOf('service-tasks')],
  '/class/run-exercise': () => [
    ...[CLASSES, STUDENTS, ...dailyWorkOf('attendance-leave-plans')],
    rollOf(shanghaiToday(), 'morning'),
  ],
  '/class/collaboration': [CLASSES, '/api/teacher-collaboration/classes/:classId/context'],
  '/class/followups': [CLASSES, CONTEXT, ...dailyWorkOf('followups?status=IN_PROGRESS', 'followups?status=DONE')],
  '/tasks/assignments': () => {
    // One path for each of the three sessions, since a roll is asked by day and session together.
    const rolls = ['morning', 'afternoon', 'evening'].map((sessionKey) => rollOf(shanghaiToday(), sessionKey));
    return [CLASSES, `${CHECKIN}/context`, tasksAsked(OF_TERM), ...rolls];
  },
  '/growth/evaluate': [CLASSES, ...GROWTH, SEATING_PLAN],
  '/growth/rewards': [CLASSES, ...GROWTH, SEATING_PLAN],
  '/growth/behavior': [CLASSES, DAILY_WORK_CONTEXT, STUDENTS, ...dailyWorkOf('growth-balances')],
  '/growth/behavior-stats': [
    ...[CLASSES, ...ofItsSchool('config'), STUDENTS],
    ...dailyWorkOf('behavior-stats', 'service-task-stats'),
  ],
  '/growth/reports': () => {
    const today = shanghaiToday();
    // Start and end are the same day, both for attendance and for the tasks due, so the range
    // covers today alone.
    return [
      ...[CLASSES, STUDENTS, ...dailyWorkOf(`attendance-health?startDate=${today}&endDate=${today}`)],
      tasksAsked({ dueFrom: today, dueTo: today }),
      ...dailyWorkOf('behavior-stats', 'growth-balances?period=TODAY'),
    ];
  },
  '/growth/term-comments': () => {
    // The term is worked out at each call, which is why this entry is a function although no day
    // appears in it.
    const comments = dailyWorkOf(`term-comments?${new URLSearchParams(commentTermOf())}`);
    return [CLASSES, DAILY_WORK_CONTEXT, CONTEXT, ...comments];
  },
  '/data/grades': ['/api/kelvo/v1/grades/context', EXAMS],
  '/affairs/todo-calendar': () => [CLASSES, PERSONAL_TASKS, eventsOf('week')],
  '/affairs/parent-contact': [
    CLASSES,
    STUDENTS,
    ...dailyWorkOf('guardian-campaigns?includeClosed=false', 'guardian-claims?status=PENDING', 'guardian-coverage'),
    `${DAILY_WORK}/policies/guardian.invite.defaultExpiresInHours`,
    `${DAILY_WORK}/policies/guardian.visibleScopes`,
  ],
  '/projects': ['/api/kelvo/v1/clubs?status=ACTIVE&limit=100&offset=0'],
  '/resources': [CLASSES, '/api/kelvo/v1/public-resources/mine'],
  '/tools/calendar': () => [eventsOf('month'), '/api/kelvo/v1/calendar/subscription'],
  '/tools/courseware': ['/api/kelvo/v1/courseware'],
  // Not the displays: their answer tells the service's time, by which they are online.
  '/tools/display': [CLASSES, ...dailyWorkOf('viewer-tokens', 'quiet-schedule', 'auto-photo-schedule')],
  '/tools/duty': [CLASSES, '/api/kelvo/v1/duty-rosters/context?classId=:classId'],
  '/tools/personal-timetable': [CLASSES, ...PERSONAL_TIMETABLE],
  '/tools/random-picker': [CLASSES, STUDENTS],
  '/tools/seating': [CLASSES, CONTEXT, STUDENTS, SEATING_PLAN],
  '/tools/timetable': [
    ...[CLASSES, CONTEXT, `${SCHOOL_CALENDAR}/classes/:classId/timetable`],
    ...ofItsSchool('config', 'holidays', 'periods', 'timetable-overrides'),
  ],
};

/**
 * The id goes into the path unencoded; the pattern in `firstReads` lets only letters, digits, `_`
 * and `-` reach this point.
 */
function ofStudent(studentId: string) {
  const record = `/api/kelvo/v1/roster/students/${studentId}`;
  return [CLASSES, record, `${record}/profile/summary`, panoramaPath(studentId, commentTermOf())];
}

/** What the page at `path` reads as soon as it opens. `:classId` stands for the class that it shows first. */
export function firstReads(path: string): string[] {
  // `/workbench/class/roster` becomes `/class/roster`, and `/workbench/` becomes `/`. Keys of
  // `PAGES` are therefore written without the prefix.
  const page = path.replace(/^\/workbench/, '');
  // Matches only when exactly one segment follows `/class/roster/`; the roster page itself does
  // not match and is looked up in the table below.
  const [, studentId] = /^\/class\/roster\/([\w-]+)$/.exec(page) ?? [];
  if (studentId) return [...FRAME, ...ofStudent(studentId)];
  // `PAGES` is a plain object, so without `hasOwn` an inherited name such as `constructor` would
  // yield a function that is no page.
  const reads = Object.hasOwn(PAGES, page) ? PAGES[page] : undefined;
  // A page that is not in the table still gets the frame's reads.
  return [...FRAME, ...(typeof reads === 'function' ? reads() : (reads ?? []))];
}
