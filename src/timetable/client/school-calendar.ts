import { desktopScopeToken, lockDesktopScope, writeDesktopCache } from '#core/desktop/desktop.ts';
import { isRecord } from '#core/is-record.ts';
import { createDataClientWithResponse } from '#core/request/data-client.ts';
import { isVersionConflictError, KelvoApiError } from '#core/request/errors.ts';
import { reportApiError } from '#core/request/report-api-error.ts';
import { writeHeaders } from '#core/request/write-headers.ts';
import {
  type DateOverride,
  type DateOverrideInput,
  LESSONS_QUESTION,
  type LessonsQuestion,
  type PeriodDefinition,
  type PeriodsChange,
  type SchoolCalendarConfig,
  type SchoolCalendarConfigChange,
  type SchoolCalendarDay,
  type TimetableLesson,
} from '../contract.ts';
import { dayPartOfStart } from '../model/periods.ts';
import { announceSchoolCalendarChange } from './calendar-changes.ts';
import { isRefused } from './failures.ts';
import { versionTag } from './version-tag.ts';

const SCHOOL_CALENDAR = '/api/kelvo/v1/school-calendar';
/** Conflicts and questions are not reported here: the page itself shows them. */
const request = createDataClientWithResponse('校历服务暂时不可用', (error) => {
  if (!isVersionConflictError(error) && !lessonsQuestionOf(error)) reportApiError(error);
});

/** With a class the answer is that of its own school, which may be another than the one that the page works in. */
type OfClass = string | null | undefined;

const read = (path: string, signal?: AbortSignal, classId?: OfClass) =>
  request(`${SCHOOL_CALENDAR}${path}${classId ? `?classId=${encodeURIComponent(classId)}` : ''}`, { signal });

const listOr = (answer: unknown): unknown[] => (Array.isArray(answer) ? answer : []);

const put = (path: string, body: unknown, headers?: Record<string, string>) =>
  request(`${SCHOOL_CALENDAR}${path}`, {
    method: 'PUT',
    headers: { ...writeHeaders(), ...headers },
    body: JSON.stringify(body),
  });

async function change(path: string, body: unknown, etag?: string | null) {
  const answer = await put(path, body, etag ? { 'If-Match': etag } : undefined);
  announceSchoolCalendarChange();
  return answer;
}

/** Something read or saved, with the version that the next save of it names. */
export interface Versioned<Content> {
  content: Content;
  etag: string | null;
}

const versioned = <Content>(content: unknown, response: Response): Versioned<Content> => ({
  content: content as Content,
  etag: versionTag(response.headers.get('ETag')),
});

/** Null as long as the school has set no term. */
export async function readTerm(signal?: AbortSignal, classId?: OfClass) {
  const { data, response } = await read('/config', signal, classId);
  return versioned<SchoolCalendarConfig | null>(data, response);
}

export const getSchoolCalendarConfig = async (signal?: AbortSignal, classId?: OfClass) =>
  (await readTerm(signal, classId)).content;

/** With an `etag` only if the term is still the one that it names. */
export async function saveSchoolCalendarConfig(config: SchoolCalendarConfigChange, etag?: string | null) {
  return (await change('/config', config, etag)).data as SchoolCalendarConfig;
}

/** Holidays, the days that make up for them, and events of the school: one record a day. */
export async function listSchoolCalendarDays(signal?: AbortSignal, classId?: OfClass): Promise<SchoolCalendarDay[]> {
  return listOr((await read('/holidays', signal, classId)).data) as SchoolCalendarDay[];
}

/** A break's name stands with the period before it. */
export async function readPeriods(signal?: AbortSignal, classId?: OfClass) {
  const { data, response } = await read('/periods', signal, classId);
  const periods = (listOr(data) as PeriodDefinition[]).map((period) => ({
    ...period,
    dayPart: period.dayPart ?? dayPartOfStart(period.startTime),
  }));
  return versioned<PeriodDefinition[]>(periods, response);
}

export const listSchoolPeriods = async (signal?: AbortSignal, classId?: OfClass) =>
  (await readPeriods(signal, classId)).content;

type OtherPeriods = Omit<PeriodsChange, 'periods' | 'origin'> & {
  /** The periods are saved only if the list is still the one that it names. */
  etag?: string | null;
};

/** Refused with a question (`lessonsQuestionOf`) where it isn't known to which periods the lessons belong now. */
export async function saveSchoolPeriods(periods: readonly PeriodDefinition[], { etag, ...lessons }: OtherPeriods = {}) {
  const { data, response } = await change('/periods', { periods, ...lessons }, etag);
  return versioned<PeriodDefinition[]>(data, response);
}

export const lessonsQuestionOf = (error: unknown): LessonsQuestion | null =>
  error instanceof KelvoApiError && error.code === LESSONS_QUESTION ? (error.details as LessonsQuestion) : null;

/** The school's moved days; with a class, its own beside them. `buildDateOverrideMap` says which one counts. */
export async function listTimetableOverrides(classId?: string | null, signal?: AbortSignal): Promise<DateOverride[]> {
  return listOr((await read('/timetable-overrides', signal, classId)).data) as DateOverride[];
}

/** Replaces those of the whole school. */
export async function saveTimetableOverrides(overrides: readonly DateOverrideInput[]): Promise<DateOverride[]> {
  return (await change('/timetable-overrides', { overrides })).data as DateOverride[];
}

const pathOf = (classId: string) => `/classes/${encodeURIComponent(classId)}`;

/** Replaces those of the class alone. */
export async function saveClassTimetableOverrides(
  classId: string,
  overrides: readonly DateOverrideInput[],
): Promise<DateOverride[]> {
  return (await change(`${pathOf(classId)}/timetable-overrides`, { overrides })).data as DateOverride[];
}

export interface ClassTimetable {
  lessons: TimetableLesson[];
  /** Names the version read; the next save sends it back. */
  etag: string | null;
}

export async function getClassTimetable(classId: string, signal?: AbortSignal): Promise<ClassTimetable> {
  const token = desktopScopeToken(classId);
  try {
    const { data, response } = await request(`${SCHOOL_CALENDAR}${pathOf(classId)}/timetable`, { signal });
    const timetable = {
      lessons: (Array.isArray(data) ? data : []) as TimetableLesson[],
      etag: versionTag(response.headers.get('ETag')),
    };
    writeDesktopCache('class-timetable', timetable, token);
    return timetable;
  } catch (error) {
    if (isRefused(error)) lockDesktopScope(token);
    throw error;
  }
}

/** Replaces the whole timetable, if it is still the one that `etag` names. */
export async function saveClassTimetable(classId: string, lessons: readonly TimetableLesson[], etag: string | null) {
  const tag = versionTag(etag);
  if (!tag) throw new Error('写入请求必须提供有效的 If-Match 课表版本');
  const { data, response } = await put(`${pathOf(classId)}/timetable`, { lessons }, { 'If-Match': tag });
  if (!isRecord(data)) throw new Error('班级课表保存返回为空，请稍后重试。');
  // An answer that is repeated has no headers.
  return { result: data, etag: versionTag(response.headers.get('ETag')) ?? versionTag(String(data.version)) };
}
