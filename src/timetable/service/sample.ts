import { eq } from 'drizzle-orm';
import type { SamplePeople } from '#core/service/sample.ts';
import { addCalendarDays, mondayOf, shanghaiToday } from '#core/time/school-dates.ts';
import { classes } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import type { DocumentContext } from '#service/documents.ts';
import type { PeriodDefinition, TimetableLesson } from '../contract.ts';
import { dayPartOfStart } from '../model/periods.ts';
import type { PersonalTimetableEntry } from '../model/personal-entry.ts';
import { classLessonsToPersonalEntries } from '../model/personal-import.ts';
import { saveClassTimetable } from './class-timetables.ts';
import { saveOverrides } from './overrides.ts';
import { savePeriods } from './periods.ts';
import { savePersonalTimetable } from './personal-timetables.ts';
import { saveTerm } from './term.ts';

/** Those who can sign in, with their subject and classes. */
const SIGNED_IN = {
  lin: { name: '林晓雨', subject: '语文', classNames: ['初一1班', '高一1班', '初二3班'] },
  zhou: { name: '周明远', subject: '数学', classNames: ['初一1班', '初一2班', '初二5班', '初三1班'] },
};

const OTHERS: Record<string, string> = {
  语文: '方宁',
  数学: '叶志远',
  英语: '沈佳宁',
  物理: '顾立诚',
  化学: '贺敏',
  生物: '江南乔',
  道德与法治: '邵国安',
  历史: '陆景行',
  地理: '白映雪',
  体育: '熊建宇',
  音乐: '苏清欢',
  美术: '唐采薇',
  信息: '程启航',
  劳动: '程启航',
};

const teaches = ({ subject, classNames }: (typeof SIGNED_IN)['lin'], className: string, taught: string) =>
  subject === taught && classNames.includes(className);

function teacherOf(className: string, subject: string): string | null {
  const known = Object.values(SIGNED_IN).find((teacher) => teaches(teacher, className, subject));
  return known?.name ?? OTHERS[subject] ?? null;
}

/**
 * The fourth lesson and the afternoon, from Monday to Friday. 信息/劳动 take turns by odd and even weeks. In the morning
 * every class has Chinese, mathematics and English.
 */
const WEEKS = {
  初一: `历史 体育 音乐 信息/劳动 班会
         地理 生物 体育 美术 自习
         生物 道德与法治 地理 阅读 体育
         道德与法治 体育 地理 心理 自习
         历史 书法 体育 社团 社团`,
  初二: `物理 体育 历史 信息/劳动 班会
         地理 物理 体育 音乐 阅读
         生物 道德与法治 美术 物理 体育
         历史 体育 地理 生物 自习
         道德与法治 物理 体育 社团 社团`,
  初三: `化学 物理 体育 历史 班会
         物理 化学 道德与法治 体育 自习
         化学 历史 物理 体育 信息/劳动
         物理 道德与法治 化学 体育 自习
         历史 化学 物理 体育 自习`,
  高一: `物理 化学 体育 历史 班会
         化学 生物 地理 信息/劳动 自习
         生物 物理 道德与法治 体育 音乐
         地理 化学 历史 生物 自习
         物理 地理 美术 道德与法治 社团`,
};

/** By how many lessons the morning of a class is shifted: nobody teaches two classes at once. */
const SHIFTS: Record<string, number> = { 初一1班: 0, 初一2班: 1, 初二5班: 2, 初三1班: 3, 高一1班: 1, 初二3班: 2 };

/** The lessons begin in the row `firstPeriodNo`. */
function sampleLessons(className: string, firstPeriodNo: number): TimetableLesson[] {
  const week = WEEKS[className.slice(0, 2) as keyof typeof WEEKS].split('\n').map((day) => day.trim().split(' '));
  return week.flatMap(([fourth = '', ...afternoon], day) => {
    const morning = ['语文', '数学', '英语', fourth];
    const shift = SHIFTS[className] ?? 0;
    const subjects = [...morning.slice(shift), ...morning.slice(0, shift), ...afternoon];
    return subjects.flatMap((slot, index) => {
      const [first = '', second] = slot.split('/');
      const lesson = (subject: string, weekParity: TimetableLesson['weekParity']) => ({
        dayOfWeek: day + 1,
        periodNo: index + firstPeriodNo,
        subject,
        teacherName: teacherOf(className, subject),
        location: subject === '体育' ? '操场' : null,
        weekParity,
      });
      return second ? [lesson(first, 'ODD'), lesson(second, 'EVEN')] : [lesson(first, 'ALL')];
    });
  });
}

/** A term in which today lies, also when the sample is made in the holidays. */
function sampleTerm(today: string) {
  const year = Number(today.slice(0, 4));
  const monthAndDay = today.slice(5);
  const isAutumn = monthAndDay >= '08-15' || monthAndDay < '02-01';
  const autumn = monthAndDay < '02-01' ? year - 1 : year;
  const [start, end] = isAutumn ? [`${autumn}-09-01`, `${autumn + 1}-01-22`] : [`${year}-02-23`, `${year}-07-03`];
  const [, latestEnd = end] = [end, addCalendarDays(today, 21)].sort();
  return {
    semesterStartsOn: start < today ? start : mondayOf(today),
    semesterEndsOn: latestEnd,
  };
}

type Times = [label: string, startTime: string, endTime: string, breakLabel?: string];

const toPeriods = (rows: readonly Times[]): PeriodDefinition[] =>
  rows.map(([label, startTime, endTime, breakLabel = null], index) => ({
    periodNo: index + 1,
    label,
    startTime,
    endTime,
    dayPart: dayPartOfStart(startTime),
    breakLabel,
  }));

/** The school begins with a reading lesson. */
const SCHOOL_DAY = toPeriods([
  ['早读', '07:30', '07:55'],
  ['第1节', '08:00', '08:45'],
  ['第2节', '08:55', '09:40', '大课间'],
  ['第3节', '10:00', '10:45'],
  ['第4节', '10:55', '11:40', '午休'],
  ['第5节', '14:00', '14:45'],
  ['第6节', '14:55', '15:40'],
  ['第7节', '16:00', '16:45'],
  ['第8节', '16:55', '17:40'],
]);

/** The class of the personal account belongs to another school, where everything is at another time. */
const OTHER_DAY = toPeriods([
  ['第1节', '08:20', '09:00'],
  ['第2节', '09:10', '09:50', '大课间'],
  ['第3节', '10:10', '10:50'],
  ['第4节', '11:00', '11:40', '午休'],
  ['第5节', '14:30', '15:10'],
  ['第6节', '15:20', '16:00'],
  ['第7节', '16:20', '17:00'],
  ['第8节', '17:10', '17:50'],
]);

/** Terms, lesson times and the timetables of all classes; next week's Saturday makes up for a Monday. */
export async function sampleTimetable(db: Db, { school, lin, zhou }: SamplePeople) {
  const today = shanghaiToday();
  const term = sampleTerm(today);
  // Where the term began a week earlier, odd and even weeks are the other way round.
  const earlierTerm = { ...term, semesterStartsOn: addCalendarDays(term.semesterStartsOn, -7) };
  const places = [
    { accountId: school.accountId, term, periods: SCHOOL_DAY },
    { accountId: lin.accountId, term: earlierTerm, periods: OTHER_DAY },
  ];
  const courses = { lin: [] as PersonalTimetableEntry[], zhou: [] as PersonalTimetableEntry[] };
  for (const { accountId, periods, ...own } of places) {
    const ctx: DocumentContext = { account: { id: accountId }, user: { id: lin.userId } };
    await saveTerm(db, ctx, own.term);
    await savePeriods(db, ctx, { periods });
    const firstPeriodNo = periods.findIndex(({ label }) => label === '第1节') + 1;
    const saturday = addCalendarDays(mondayOf(today), 12);
    await saveOverrides(db, ctx, null, [{ date: saturday, sourceDayOfWeek: 1, reason: '运动会后补课' }]);

    for (const { id, name } of await db.select().from(classes).where(eq(classes.accountId, ctx.account.id))) {
      const lessons = sampleLessons(name, firstPeriodNo);
      await saveClassTimetable(db, ctx, id, lessons, 0);
      for (const key of ['lin', 'zhou'] as const) {
        const taught = lessons.filter(({ subject }) => teaches(SIGNED_IN[key], name, subject));
        courses[key].push(...classLessonsToPersonalEntries(taught, id, name));
      }
    }
  }
  await savePersonalTimetable(db, { user: { id: lin.userId } }, courses.lin);
  await savePersonalTimetable(db, { user: { id: zhou.userId } }, courses.zhou);
}
