import { desktopScopeToken, lockDesktopScope, writeDesktopCache } from '#core/desktop/desktop.ts';
import { isRecord } from '#core/is-record.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { createDataClientWithResponse } from '#core/request/transport.ts';
import type {
  DateOverride,
  DateOverrideInput,
  PeriodDefinition,
  SchoolCalendarConfig,
  SchoolCalendarConfigChange,
  SchoolCalendarDay,
  TimetableLesson,
} from '../contract.ts';
import { dayPartOfStart } from '../model/periods.ts';
import { isRefused } from './is-refused.ts';
import { versionTag } from './version-tag.ts';

const SCHOOL_CALENDAR = '/api/kelvo/v1/school-calendar';
const request = createDataClientWithResponse('校历服务暂时不可用');

const read = async (path: string, signal?: AbortSignal) =>
  (await request(`${SCHOOL_CALENDAR}${path}`, { signal })).data;

const readList = async (path: string, signal?: AbortSignal): Promise<unknown[]> => {
  const answer = await read(path, signal);
  return Array.isArray(answer) ? answer : [];
};

const put = (path: string, body: unknown, headers?: Record<string, string>) =>
  request(`${SCHOOL_CALENDAR}${path}`, {
    method: 'PUT',
    headers: { 'Idempotency-Key': randomUuidV4(), ...headers },
    body: JSON.stringify(body),
  });

/** The term, the periods or a moved day were saved: whoever shows a timetable reads them again. */
const SCHOOL_CALENDAR_CHANGED = 'kelvo:school-calendar-changed';

export function onSchoolCalendarChanged(listener: () => void): () => void {
  window.addEventListener(SCHOOL_CALENDAR_CHANGED, listener);
  return () => window.removeEventListener(SCHOOL_CALENDAR_CHANGED, listener);
}

async function change(path: string, body: unknown): Promise<unknown> {
  const { data } = await put(path, body);
  if (typeof window !== 'undefined') window.dispatchEvent(new Event(SCHOOL_CALENDAR_CHANGED));
  return data;
}

/** Null as long as the school has set no term. */
export async function getSchoolCalendarConfig(signal?: AbortSignal): Promise<SchoolCalendarConfig | null> {
  return (await read('/config', signal)) as SchoolCalendarConfig | null;
}

export async function saveSchoolCalendarConfig(config: SchoolCalendarConfigChange): Promise<SchoolCalendarConfig> {
  return (await change('/config', config)) as SchoolCalendarConfig;
}

/** Holidays, the days that make up for them, and events of the school: one record a day. */
export async function listSchoolCalendarDays(signal?: AbortSignal): Promise<SchoolCalendarDay[]> {
  return (await readList('/holidays', signal)) as SchoolCalendarDay[];
}

/** A break's name stands with the period before it. */
export async function listSchoolPeriods(signal?: AbortSignal): Promise<PeriodDefinition[]> {
  const periods = (await readList('/periods', signal)) as PeriodDefinition[];
  return periods.map((period) => ({ ...period, dayPart: period.dayPart ?? dayPartOfStart(period.startTime) }));
}

export async function saveSchoolPeriods(periods: readonly PeriodDefinition[]): Promise<PeriodDefinition[]> {
  return (await change('/periods', { periods })) as PeriodDefinition[];
}

/** The school's moved days; with a class, its own beside them. `buildDateOverrideMap` says which one counts. */
export async function listTimetableOverrides(classId?: string | null, signal?: AbortSignal): Promise<DateOverride[]> {
  const query = classId ? `?classId=${encodeURIComponent(classId)}` : '';
  return (await readList(`/timetable-overrides${query}`, signal)) as DateOverride[];
}

/** Replaces those of the whole school. */
export async function saveTimetableOverrides(overrides: readonly DateOverrideInput[]): Promise<DateOverride[]> {
  return (await change('/timetable-overrides', { overrides })) as DateOverride[];
}

const pathOf = (classId: string) => `/classes/${encodeURIComponent(classId)}`;

/** Replaces those of the class alone. */
export async function saveClassTimetableOverrides(
  classId: string,
  overrides: readonly DateOverrideInput[],
): Promise<DateOverride[]> {
  return (await change(`${pathOf(classId)}/timetable-overrides`, { overrides })) as DateOverride[];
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
