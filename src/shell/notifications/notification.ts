/*
 * Turns loosely shaped notice data into typed values that a page can show: lesson details, their
 * display lines, an icon category, a resource slug and a written time. Payload fields arrive as
 * unknown, and text that doesn't fit becomes an empty string that is later filtered out. Lesson
 * data takes two steps, first into details with normalised dates and times, then into lines of
 * Chinese text. The functions share no changing state and can be called in any order.
 */
import { isRecord } from '#core/is-record.ts';

/**
 * The type of a notification is derived from this list, so a new entry here widens both the type
 * and what the normaliser accepts.
 */
export const notificationTypes = ['审批', '考勤', '成绩', '组织', '系统'] as const;
export type NotificationType = (typeof notificationTypes)[number];

/** A lesson that a notice tells of; what is not known is left out. */
export interface CourseDetail {
  /** As 2026-09-01. */
  date?: string;
  /** As 08:05. */
  startTime?: string;
  endTime?: string;
  periodNo?: string;
  periodLabel?: string;
  courseName?: string;
  className?: string;
}

export interface NotificationItem {
  id: string;
  type: NotificationType;
  title: string;
  content: string;
  receivedAt: string;
  read: boolean;
  payload?: Record<string, unknown>;
  courseDetails: CourseDetail[];
  organizationId?: string;
}

export type NotificationCategory = 'attendance' | 'display' | 'course' | 'homework' | 'system';

/** What notices are about, each with its icon; `noticePage` knows where some of them lead. */
const noticeKinds = {
  roll: 'attendance',
  followup: 'system',
  display: 'display',
  display_reminder: 'display',
  /** It brings lessons along. */
  teaching_memo: 'course',
  homework: 'homework',
  circle_resource: 'system',
  public_resource: 'system',
  school: 'system',
} satisfies Record<string, NotificationCategory>;

export type NoticeKind = keyof typeof noticeKinds;

/**
 * The match is exact, without trimming, and everything else falls back to 系统.
 */
export function normalizeNotificationType(value: unknown): NotificationType {
  return notificationTypes.find((type) => type === value) ?? '系统';
}

/**
 * Numbers are taken as well as strings, so a period sent as 12 or as "12" reads the same. Other
 * values count as absent.
 */
function textOf(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '';
}

/**
 * Takes dashes or slashes and pads to two digits, so 2026/9/1 becomes 2026-09-01. Text may follow
 * the date, but not a further digit: 2026-9-123 gives an empty string.
 */
function dateOf(value: unknown): string {
  const [, year, month = '', day = ''] = /^(\d{4})[-/](\d{1,2})[-/](\d{1,2})(?!\d)/.exec(textOf(value)) ?? [];
  return year ? `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}` : '';
}

/**
 * The first group holds hours and minutes only, so 08:05:30 gives 08:05, while bad seconds such as
 * 08:05:99 fail the whole match.
 */
const timeOf = (value: unknown) => /^(([01]\d|2[0-3]):[0-5]\d)(:[0-5]\d)?$/.exec(textOf(value))?.[1] ?? '';

export function courseDetailsFromPayload(payload: unknown): CourseDetail[] {
  // The `satisfies` ties this literal to the table of kinds, so renaming the key there fails to
  // compile here.
  if (!isRecord(payload) || textOf(payload.kind) !== ('teaching_memo' satisfies NoticeKind)) return [];
  // Only a missing or malformed list makes the payload its own single entry; an empty list stays
  // empty and gives no lessons.
  const entries = Array.isArray(payload.items) ? payload.items : [payload];
  return entries.filter(isRecord).flatMap((entry) => {
    const periodNo = textOf(entry.periodNo);
    const periodLabel = textOf(entry.periodLabel);
    // An empty string means unknown in this object. An entry's own date comes before that of the
    // notice, and the label 课程 is dropped so that the period number can show instead.
    const detail: CourseDetail = {
      date: dateOf(entry.date) || dateOf(payload.date),
      startTime: timeOf(entry.startTime),
      endTime: timeOf(entry.endTime),
      periodNo: /^\d{1,3}$/.test(periodNo) ? periodNo : '',
      periodLabel: periodLabel === '课程' ? '' : periodLabel,
      courseName: textOf(entry.courseName) || textOf(entry.subject) || textOf(entry.title),
      className: textOf(entry.className),
    };
    // Removing the empty fields keeps the optional ones truly absent, so an entry of which nothing
    // is known adds nothing to the result.
    const known = Object.entries(detail).filter(([, value]) => value);
    return known.length > 0 ? [Object.fromEntries(known)] : [];
  });
}

interface CourseLines {
  when: string;
  what: string;
}

export function courseLines({ date = '', startTime, endTime, ...course }: CourseDetail): CourseLines {
  // Number drops the leading zeros, so 2026-09-01 is written 2026年9月1日. An empty date splits into
  // one part, which leaves the day undefined and the text empty.
  const [year, month, day] = date.split('-').map(Number);
  const dayText = day ? `${year}年${month}月${day}日` : '';
  const time = [startTime, endTime].filter(Boolean).join('—');
  // A label replaces the number: 早读 with period 1 shows just 早读.
  const period = course.periodLabel || (course.periodNo && `第${course.periodNo}节`);
  return {
    when: [dayText, time].filter(Boolean).join(' '),
    what: [period, course.courseName, course.className].filter(Boolean).join(' · '),
  };
}

/**
 * Order matters, as a text that fits two patterns takes the earlier category. The text is
 * lowercased before the test, so Latin words here must be in lower case.
 */
const CATEGORIES: [NotificationCategory, RegExp][] = [
  ['attendance', /考勤|attendance|checkin/],
  ['display', /大屏|display|screen|viewer/],
  ['course', /课程|课表|teaching_memo|timetable|lesson|course|教学备忘/],
  ['homework', /作业|任务|task|homework/],
];

/**
 * Decided by the notice's kind. Older notices have none: then by the first known word in their payload, or else in
 * their type and title.
 */
export function notificationCategory({
  payload,
  type,
  title,
}: Pick<NotificationItem, 'payload' | 'type' | 'title'>): NotificationCategory {
  const kind = payload?.kind;
  // Asking for an own key keeps inherited names such as toString from passing as kinds. The match
  // is exact, so a padded kind goes on to the patterns below.
  if (typeof kind === 'string' && Object.hasOwn(noticeKinds, kind)) return noticeKinds[kind as NoticeKind];
  const own = isRecord(payload) ? [payload.kind, payload.type, payload.category, payload.routeId] : [];
  // The earliest text with a known word decides, so a payload field outranks the type, and the
  // type outranks the title. Values that aren't strings are passed over.
  for (const words of [...own, type, title]) {
    if (typeof words !== 'string') continue;
    const found = CATEGORIES.find(([, pattern]) => pattern.test(words.toLowerCase()));
    if (found) return found[0];
  }
  return 'system';
}

/** The public resource that a notice links to. */
export function notificationResourceSlug({ payload }: Pick<NotificationItem, 'payload'>): string | undefined {
  const slug = payload?.resourceSlug;
  return typeof slug === 'string' && /^r-[a-f0-9]{32}$/.test(slug) ? slug : undefined;
}

/** The time as `format` writes it; what is no time stays as it was sent. */
export function receivedTime(receivedAt: string, format: (time: Date) => string): string {
  // An unreadable date doesn't throw here; it gives a Date whose time is NaN.
  const time = new Date(receivedAt);
  return Number.isNaN(time.getTime()) ? receivedAt : format(time);
}
