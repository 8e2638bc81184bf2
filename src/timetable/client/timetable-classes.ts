import { createDataClient } from '#core/request/data-client.ts';
import { writeHeaders } from '#core/request/write-headers.ts';
import type {
  NewTimetableClass,
  TimetableClass,
  TimetableClassLink,
  TimetableClassPatch,
  TimetableClassVersion,
} from '../contract/timetable-classes.ts';

const TIMETABLE_CLASSES = '/api/kelvo/v1/personal/timetable-classes';
const request = createDataClient('课程表班级服务暂时不可用');

async function write(operation: string, method: string, path: string, body: unknown, signal?: AbortSignal) {
  const headers = writeHeaders(`timetable-class-${operation}`);
  const init = { method, headers, body: JSON.stringify(body), signal };
  return (await request(`${TIMETABLE_CLASSES}${path}`, init)) as TimetableClass;
}

const pathOf = (id: string) => `/${encodeURIComponent(id)}`;

export async function listTimetableClasses(signal?: AbortSignal): Promise<TimetableClass[]> {
  const answer = await request(TIMETABLE_CLASSES, { signal });
  return Array.isArray(answer) ? answer : [];
}

export const createTimetableClass = (body: NewTimetableClass, signal?: AbortSignal) =>
  write('create', 'POST', '', body, signal);

export const updateTimetableClass = (id: string, body: TimetableClassPatch, signal?: AbortSignal) =>
  write('update', 'PATCH', pathOf(id), body, signal);

export const archiveTimetableClass = (id: string, body: TimetableClassVersion, signal?: AbortSignal) =>
  write('archive', 'POST', `${pathOf(id)}/archive`, body, signal);

export const linkTimetableClass = (id: string, body: TimetableClassLink, signal?: AbortSignal) =>
  write('link', 'POST', `${pathOf(id)}/link`, body, signal);

export const unlinkTimetableClass = (id: string, body: TimetableClassVersion, signal?: AbortSignal) =>
  write('unlink', 'DELETE', `${pathOf(id)}/link`, body, signal);
