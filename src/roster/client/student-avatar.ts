import { createDataClient } from '#core/request/data-client.ts';
import { apiFetch } from '#core/request/transport.ts';
import { writeHeaders } from '#core/request/write-headers.ts';
import {
  MOST_AVATARS_AT_ONCE,
  STUDENT_AVATAR_MAX_BYTES,
  STUDENT_AVATAR_TYPES,
  type StudentAvatarRecord,
  studentAvatarRecord,
  studentAvatarRecords,
} from '../contract/student-avatar.ts';
import {
  type AvatarPreference,
  preferenceOf,
  readAvatarPreference,
  writeAvatarPreference,
} from './avatar-preference.ts';
import { ROSTER, studentPath } from './request.ts';

const pathOf = (studentId: string) => `${studentPath(studentId)}/avatar`;

/** Failures stay with the caller: a face that cannot be read is drawn all the same. */
const quietly = (failureMessage: string) =>
  createDataClient(failureMessage, () => {}, { wordsFor: () => failureMessage });
const read = quietly('学生头像读取失败');
const save = quietly('学生头像保存失败');
const upload = quietly('学生头像上传失败');

let asked: string[] = [];
let answer: Promise<Map<string, StudentAvatarRecord>> | undefined;

/** A class page draws fifty faces at once: what is asked for in the same moment travels in one request. */
export async function fetchStudentAvatar(studentId: string): Promise<StudentAvatarRecord> {
  asked.push(studentId);
  answer ??= new Promise((resolve) => setTimeout(resolve)).then(() => {
    const studentIds = asked;
    asked = [];
    answer = undefined;
    return fetchStudentAvatars(studentIds);
  });
  const record = (await answer).get(studentId);
  if (!record) throw new Error('学生头像读取失败');
  return record;
}

async function fetchStudentAvatars(studentIds: string[]): Promise<Map<string, StudentAvatarRecord>> {
  const batches = Array.from({ length: Math.ceil(studentIds.length / MOST_AVATARS_AT_ONCE) }, (_, batch) =>
    studentIds.slice(batch * MOST_AVATARS_AT_ONCE, (batch + 1) * MOST_AVATARS_AT_ONCE),
  );
  const records = await Promise.all(
    batches.map(async (ids) =>
      studentAvatarRecords.parse(await read(`${ROSTER}/student-avatars?studentIds=${ids.join()}`)),
    ),
  );
  return new Map(records.flat().map((record) => [record.studentId, record]));
}

const savedPreference = (answer: unknown) => preferenceOf(studentAvatarRecord.parse(answer));

/** Every avatar of the student changes at once, and changes back when the service refuses. */
export async function saveStudentAvatarSettings(
  studentId: string,
  patch: Partial<AvatarPreference>,
): Promise<AvatarPreference> {
  const former = readAvatarPreference(studentId);
  const { randomSeed, useRealAvatar } = writeAvatarPreference(studentId, patch);
  const body = JSON.stringify({ randomSeed, useRealAvatar, clearCustomAvatar: patch.customAvatarUrl === null });
  try {
    const headers = writeHeaders();
    const answer = await save(pathOf(studentId), { method: 'PATCH', headers, body });
    return writeAvatarPreference(studentId, savedPreference(answer));
  } catch (error) {
    writeAvatarPreference(studentId, former);
    throw error;
  }
}

const uploads = new Map<string, number>();

/** Rises with each photo uploaded here: the new one stands at the address of the old. */
export const photoRevision = (studentId: string) => uploads.get(studentId) ?? 0;

export async function uploadStudentAvatar(studentId: string, file: Blob): Promise<AvatarPreference> {
  if (file.size === 0 || file.size > STUDENT_AVATAR_MAX_BYTES) throw new Error('学生头像不得超过 1.5 MB');
  const type = file.type.toLowerCase();
  if (!STUDENT_AVATAR_TYPES.includes(type)) throw new Error('学生头像仅支持 PNG、JPG 或 WebP');
  const headers = { 'Content-Type': 'application/octet-stream', 'X-Avatar-Mime': type, ...writeHeaders() };
  const body = await file.arrayBuffer();
  const saved = savedPreference(await upload(`${pathOf(studentId)}/content`, { method: 'PUT', headers, body }));
  uploads.set(studentId, photoRevision(studentId) + 1);
  return writeAvatarPreference(studentId, saved);
}

/** The bytes of a photo kept by the service, which a plain image address could not ask for with the right account. */
export async function fetchStudentPhoto(path: string, signal?: AbortSignal): Promise<Blob> {
  const response = await apiFetch(path, { credentials: 'include', signal });
  if (!response.ok) throw new Error('学生头像读取失败');
  return response.blob();
}
