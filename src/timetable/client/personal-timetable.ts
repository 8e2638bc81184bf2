import { desktopScopeToken, lockDesktopScope, writeDesktopCache } from '#core/desktop/desktop.ts';
import { isRecord } from '#core/is-record.ts';
import { arrivesAfterLeaving } from '#core/request/after-leaving.ts';
import { createDataClientWithResponse } from '#core/request/data-client.ts';
import { writeHeaders } from '#core/request/write-headers.ts';
import type { CourseSchool } from '../contract.ts';
import { normalizePersonalTimetableEntry, type PersonalTimetableEntry } from '../model/personal-entry.ts';
import { isRefused } from './failures.ts';
import { versionTag } from './version-tag.ts';

export const PERSONAL_TIMETABLE = '/api/kelvo/v1/personal/timetable';
const request = createDataClientWithResponse('个人课表服务暂时不可用');

export interface PersonalTimetableDocument {
  version: number;
  /** As the service sent them: show what `normalizePersonalTimetableEntries` lets through. */
  entries: unknown[];
  /** By whose times the courses go; none in the answer to a save. */
  schools: CourseSchool[];
  /** Names the version; the next save sends it back. */
  etag: string;
}

function toDocument({ data, response }: Awaited<ReturnType<typeof request>>): PersonalTimetableDocument {
  if (!isRecord(data)) throw new Error('个人课表返回为空，请稍后重试。');
  const version = Number.isSafeInteger(data.version) && Number(data.version) >= 0 ? Number(data.version) : 0;
  return {
    version,
    entries: Array.isArray(data.entries) ? data.entries : [],
    schools: (Array.isArray(data.schools) ? data.schools : []) as CourseSchool[],
    etag: versionTag(response.headers.get('ETag')) ?? `"${version}"`,
  };
}

export async function getPersonalTimetable(signal?: AbortSignal): Promise<PersonalTimetableDocument> {
  const token = desktopScopeToken();
  try {
    const timetable = toDocument(await request(PERSONAL_TIMETABLE, { signal }));
    writeDesktopCache('personal-timetable', timetable, token);
    return timetable;
  } catch (error) {
    if (isRefused(error)) lockDesktopScope(token);
    throw error;
  }
}

/** Replaces the whole timetable, if it is still the one that `etag` names. */
export async function savePersonalTimetable(
  entries: readonly PersonalTimetableEntry[],
  etag: string,
  signal?: AbortSignal,
): Promise<PersonalTimetableDocument> {
  const valid = entries.flatMap((entry) => normalizePersonalTimetableEntry(entry) ?? []);
  if (valid.length < entries.length) throw new Error('个人课表包含无法保存的课程，请检查日期、时间和课程类型。');
  const headers = { ...writeHeaders('personal-timetable'), 'If-Match': versionTag(etag) ?? etag.trim() };
  const body = JSON.stringify({ entries: valid });
  const keepalive = arrivesAfterLeaving(body); // the dialog closes at once, and then perhaps the tab
  return toDocument(await request(PERSONAL_TIMETABLE, { method: 'PUT', headers, body, signal, keepalive }));
}
