import { isRecord } from '#core/is-record.ts';
import { mapInSlices } from '#roster/model/import/in-slices.ts';
import { MOST_PERIODS, type PeriodDefinition, type TimetableLesson, type WeekParity } from '../contract.ts';
import { findLessonSlotConflict } from './class-lessons.ts';
import { withoutCodeFence } from './code-fence.ts';
import { defaultPeriodLabel, numberInName, periodNoCalled, withNames } from './periods.ts';
import { isoWeekdayOf, isValidDateString, weekdayLabel } from './weeks.ts';

// Reads a class timetable out of pasted text: lines, a table with bars, or the JSON of an outside assistant. Whatever the
// text is and however long, the page answers meanwhile.

export interface ClassTimetableImport {
  lessons: TimetableLesson[];
  /** What could not be read, each with the number of its line or item. */
  errors: string[];
}

/** The lessons stand in the rows of the school that are called as the text says. */
export async function parseClassTimetableImport(
  text: string,
  periods: readonly PeriodDefinition[] = [],
  signal?: AbortSignal,
): Promise<ClassTimetableImport> {
  const content = withoutCodeFence(text);
  if (!/^[[{]/.test(content)) return readLines(content, rowFinder(periods), signal);
  const read = await parseClassTimetableJson(content, periods, signal);
  if (read.kind === 'invalid') return { lessons: [], errors: [read.message] };
  return { lessons: read.groups.flatMap(({ lessons }) => lessons), errors: read.skipped };
}

/** The row of this name, as 早读, else the one called 第N节. Null when the school has none, undefined when `text` names none. */
type FindRow = (text: string, number: number) => number | null | undefined;

function rowFinder(periods: readonly PeriodDefinition[]): FindRow {
  const rows = withNames(periods);
  const called = Array.from({ length: MOST_PERIODS }, (_, index) => periodNoCalled(index + 1, periods));
  return (text, number) => rows.find(({ label }) => label === text)?.periodNo ?? called[number - 1];
}

const noSuchRow = (dayOfWeek: number, number: number, subject: string) =>
  `「${weekdayLabel(dayOfWeek)} ${defaultPeriodLabel(number)} ${subject}」：学校的节次中没有${defaultPeriodLabel(number)}`;

const isNotNull = <Value>(value: Value | null): value is Value => value !== null;

function sort(read: (TimetableLesson | string | null)[]): ClassTimetableImport {
  const found = read.filter(isNotNull);
  return {
    lessons: found.filter((one) => typeof one !== 'string'),
    errors: found.filter((one) => typeof one === 'string'),
  };
}

// Lines

const WEEKDAYS = new Map([...'一二三四五六日天'].map((day, index) => [day, Math.min(index + 1, 7)]));
const LINE_PARITIES = new Map<string, WeekParity>([
  ['每周', 'ALL'],
  ['单周', 'ODD'],
  ['单', 'ODD'],
  ['双周', 'EVEN'],
  ['双', 'EVEN'],
]);
/** Of a line that is no timetable at all, this much says which one it is. */
const LONGEST_QUOTE = 100;
/** Nobody's lesson has more cells or fields; taking a megabyte of them apart would hold the page up. */
const MOST_PARTS = 200;

async function readLines(content: string, findRow: FindRow, signal?: AbortSignal): Promise<ClassTimetableImport> {
  const lines = content.split(/\r?\n/);
  return sort(await mapInSlices(lines, (line, index) => readLine(line.trim(), index + 1, findRow), signal));
}

/** Copied cells have tabs between them, also around an empty one. */
const FROM_SPREADSHEET = /^[^\t]*\t[^\t]*\t/;

/** A lesson, what is wrong with the line, or null for a line without content. */
function readLine(line: string, number: number, findRow: FindRow): TimetableLesson | string | null {
  if (!line || /^```(?:text|tsv|plaintext)?$/i.test(line)) return null;
  const separator = line.includes('|') ? '|' : FROM_SPREADSHEET.test(line) ? '\t' : null;
  const isTableRow = separator !== null;
  const cells = isTableRow
    ? line.split(separator, MOST_PARTS).map((cell) => cell.trim())
    : line.split(/[\s,，、;；]+/, MOST_PARTS).filter((cell) => cell !== '');
  const [day = '', period = '', ...rest] = cells;
  if (isTableRow && ['星期', '周几', '星期几'].includes(day) && period === '节次') return null;

  const quote = line.length > LONGEST_QUOTE ? `${line.slice(0, LONGEST_QUOTE)}…` : line;
  const dayOfWeek = WEEKDAYS.get(/^(?:周|星期|礼拜)(.)$/.exec(day)?.[1] ?? '');
  const periodNumber = Number(/^第?(\d{1,2})节?$/.exec(period)?.[1]) || numberInName(period);
  const periodNo = findRow(period, periodNumber);
  const lastParity = isTableRow ? undefined : LINE_PARITIES.get(rest.at(-1) ?? '');
  const [subject, teacherName, location, parity, ...tooMany] = lastParity ? rest.slice(0, -1) : rest;
  if (!dayOfWeek || periodNo === undefined || !subject) {
    return `第 ${number} 行无法识别：「${quote}」（格式示例：周一 第1节 数学 数学老师 教室 每周）`;
  }
  const weekParity = isTableRow && parity ? LINE_PARITIES.get(parity) : (lastParity ?? 'ALL');
  if (!weekParity || (isTableRow && tooMany.length > 0)) {
    return `第 ${number} 行单双周格式无效：「${quote}」（只能填写每周、单周或双周）`;
  }
  if (!periodNo) return noSuchRow(dayOfWeek, periodNumber, subject);
  return { dayOfWeek, periodNo, subject, teacherName: teacherName || null, location: location || null, weekParity };
}

// JSON

interface ClassLessons {
  /** Empty when the items name no class. */
  className: string;
  /** Of the item before. */
  dayOfWeek?: number;
  lessons: TimetableLesson[];
}

type JsonImport = { kind: 'ready'; groups: ClassLessons[]; skipped: string[] } | { kind: 'invalid'; message: string };

const invalid = (message: string): JsonImport => ({ kind: 'invalid', message });

export async function parseClassTimetableJson(
  json: string,
  periods: readonly PeriodDefinition[] = [],
  signal?: AbortSignal,
): Promise<JsonImport> {
  let pasted: unknown;
  try {
    pasted = JSON.parse(json);
  } catch {
    return invalid('JSON 格式无效，请粘贴豆包按提示词输出的标准 JSON');
  }
  const items: unknown = isRecord(pasted) ? pasted.lessons : pasted;
  if (!Array.isArray(items)) return invalid('JSON 顶层应为课程数组（或含 lessons 数组）');

  const findRow = rowFinder(periods);
  const groups = new Map<string, ClassLessons>();
  const skipped = (await mapInSlices(items, (item, index) => addItem(groups, item, index + 1, findRow), signal)).filter(
    isNotNull,
  );
  const clashes = [...groups.values()].flatMap(({ className, lessons }) => {
    const clash = findLessonSlotConflict(lessons, periods);
    return clash ? (className ? `「${className}」` : '当前班级') + clash : [];
  });
  if (clashes.length > 0) return invalid(clashes.join('；'));
  if (groups.size === 0) return invalid(skipped[0] ? `没有可导入的课程：${skipped[0]}` : 'JSON 中没有课程条目');
  return { kind: 'ready', groups: [...groups.values()], skipped };
}

const keyOf = (name: string) =>
  name
    .normalize('NFKC')
    .trim()
    .toLowerCase()
    .replace(/[\s_.\-—–/\\:：,，;；()（）[\]【】]+/g, '');

const FIELD_NAMES = {
  date: ['date', '日期'],
  weekday: ['dayOfWeek', 'weekday', '星期', '星期几', '周几', '周'],
  period: ['periodNo', 'period', '节次'],
  subject: ['subject', '学科', '课程'],
  className: ['className', 'class', '班别', '班级'],
  parity: ['weekParity', 'parity', '单双周'],
  teacher: ['teacherName', 'teacher', '教师', '老师'],
  location: ['location', '地点', '教室'],
};
type Field = keyof typeof FIELD_NAMES;
const FIELD_KEYS = Object.entries(FIELD_NAMES).map(([field, names]) => [field as Field, names.map(keyOf)] as const);

/** The fields of an item that say something. */
function fieldsOf(item: Record<string, unknown>): Partial<Record<Field, string>> {
  const names = Object.keys(item).slice(0, MOST_PARTS);
  const values = new Map(names.map((name) => [keyOf(name), item[name]]));
  const fields: Partial<Record<Field, string>> = {};
  for (const [field, keys] of FIELD_KEYS) {
    const found = keys.map((key) => textOf(values.get(key))).find((text) => text !== '');
    if (found) fields[field] = found;
  }
  return fields;
}

const textOf = (value: unknown) => (typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '');

/** Puts a lesson to those of its class; answers why an item is none. */
function addItem(groups: Map<string, ClassLessons>, item: unknown, number: number, findRow: FindRow): string | null {
  if (!isRecord(item)) return `第 ${number} 条不是对象，已跳过`;
  const { date, weekday, period, subject, parity, className = '', teacher, location } = fieldsOf(item);
  const group: ClassLessons = groups.get(className) ?? { className, lessons: [] };
  // Under a merged cell of a table the day is told only once.
  const isCarriedOver = date === undefined && weekday === undefined;
  const dayOfWeek = isCarriedOver
    ? group.dayOfWeek
    : date && isValidDateString(date)
      ? isoWeekdayOf(date)
      : readWeekday(weekday ?? '');
  if (!dayOfWeek) return `第 ${number} 条缺少有效星期（或日期）`;
  const periodName = (period ?? '').normalize('NFKC').trim();
  const periodNumber = Number(periodName.replace(/^第/, '').replace(/节$/, '')) || numberInName(periodName);
  const periodNo = findRow(period ?? '', periodNumber);
  if (periodNo === undefined) return `第 ${number} 条节次无效（应为 1-30）`;
  if (!subject) return `第 ${number} 条缺少学科`;
  const weekParity = readParity(parity ?? '');
  if (!weekParity) return `第 ${number} 条单双周标记无效（应为 单周/双周/每周）`;
  groups.set(className, { ...group, dayOfWeek });
  if (!periodNo) return noSuchRow(dayOfWeek, periodNumber, subject);

  group.lessons.push({
    dayOfWeek,
    periodNo,
    subject,
    teacherName: teacher ?? null,
    location: location ?? null,
    weekParity,
  });
  return null;
}

function readParity(text: string): WeekParity | undefined {
  const word = text.normalize('NFKC').trim().toUpperCase();
  if (['', '每周', '单双', '单双周', 'ALL'].includes(word)) return 'ALL';
  if (['单周', '单', '1', 'ODD'].includes(word)) return 'ODD';
  return ['双周', '双', '2', 'EVEN'].includes(word) ? 'EVEN' : undefined;
}

/** 周一, also within more words; 周一至周五 and 周一、三 name no single day. */
const DAY = '(?:[一二三四五六日天]+|[1-7](?!\\d))';
const NAMED_DAYS = new RegExp(`(?:周|星期|礼拜)(${DAY}(?:[至到和与及~,、/-]${DAY})*)`, 'g');

function readWeekday(value: string): number | undefined {
  const text = value.slice(0, MOST_PARTS).normalize('NFKC').replace(/\s+/g, '');
  if (/^[1-7]$/.test(text)) return Number(text);
  const named = [...text.matchAll(NAMED_DAYS)].flatMap(([, days = '']) => days.match(/[一二三四五六日天1-7]/g) ?? []);
  const days = new Set(named.map((day) => WEEKDAYS.get(day) ?? Number(day)));
  if (days.size > 0) return days.size === 1 ? [...days][0] : undefined;
  return WEEKDAYS.get(text.replace(/^第/, '').replace(/节课$/, ''));
}

/** What an outside assistant is asked for. */
export const classTimetableImportPrompt = (): string =>
  [
    '你是教务课表整理助手。请根据我提供的课表文件或图片，提取每条课程并输出标准 JSON 数组。',
    '只输出 JSON 数组本身，不要 Markdown 代码块、解释或前缀。',
    '每个对象必须有“星期”“节次”“学科”三个字段；“教师”“地点”“单双周”为选填字段。',
    '示例：[{"星期":"周一","节次":"第1节","学科":"数学","教师":"数学老师","地点":"三(2)班教室","单双周":"每周"},{"星期":"周三","节次":"第5节","学科":"信息","教师":"","地点":"","单双周":"单周"}]',
    '必填字段：“星期”只能填周一至周日，“节次”只能填第1节至第30节，“学科”不能为空；不需要日期，请改填对应的星期。',
    '选填字段：没有教师或地点时填空文本；“单双周”只能填每周、单周或双周，没有标注时填每周；合并单元格省略的星期要在每条课程中重复填写，不得遗漏或合并课程。',
    '现在请根据文件或图片输出课表 JSON：',
  ].join('\n');
