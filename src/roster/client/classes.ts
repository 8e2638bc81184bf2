import { announceClassesChanged } from '#core/classes/workspace-classes.ts';
import { readAnswer } from '#core/request/read-answer.ts';
import {
  type ClassGroupType,
  type ClassPatch,
  type ClassRecycleBinItem,
  classRecycleBin,
  createdClass,
  type RecycledClass,
  type RenamedClass,
  recycledClass,
  renamedClass,
} from '../contract.ts';
import { classPath, ROSTER, rosterRequest, rosterWrite } from './request.ts';

/** A write after which the list of classes reads otherwise. */
async function changeClasses(method: 'POST' | 'PATCH', path: string, body: unknown, headers?: HeadersInit) {
  const answer = await rosterWrite(method, path, body, headers);
  announceClassesChanged();
  return answer;
}

/** The id of the new class. Asked again with the same key, it is the same class. */
export async function createClass(
  name: string,
  code: string,
  groupType?: ClassGroupType,
  idempotencyKey?: string,
): Promise<string> {
  const headers = idempotencyKey ? { 'Idempotency-Key': idempotencyKey } : undefined;
  const answer = await changeClasses('POST', `${ROSTER}/classes`, { name, code, groupType }, headers);
  return readAnswer(createdClass, answer, '班级创建成功，但未返回班级标识').id;
}

export async function updateClass(classId: string, patch: ClassPatch): Promise<RenamedClass> {
  const answer = await changeClasses('PATCH', classPath(classId), patch);
  return readAnswer(renamedClass, answer, '班级已更新，但服务端返回的数据格式无效');
}

/** Moves a class of a school to the recycle bin. */
export async function archiveClass(
  classId: string,
  body: { expectedVersion: number; reason: string },
): Promise<RecycledClass> {
  const answer = await changeClasses('POST', `${classPath(classId)}/archive`, body);
  return readAnswer(recycledClass, answer, '班级已移入回收站，但服务端返回的数据格式无效');
}

/** Moves a class of a personal account, which knows no roles, to the recycle bin. */
export async function deletePersonalClass(classId: string, body: { expectedVersion: number }): Promise<RecycledClass> {
  const noRole = { 'X-Kelvo-Role-Context': '' };
  const answer = await changeClasses('POST', `${classPath(classId)}/delete`, body, noRole);
  return readAnswer(recycledClass, answer, '个人班级已移入回收站，但服务端返回的数据格式无效');
}

export async function listClassRecycleBin(signal?: AbortSignal): Promise<ClassRecycleBinItem[]> {
  const answer = await rosterRequest(`${ROSTER}/classes-recycle-bin`, { signal });
  return readAnswer(classRecycleBin, answer, '班级回收站返回了无效数据').items;
}

export async function restoreClass(classId: string, expectedVersion: number): Promise<void> {
  await changeClasses('POST', `${classPath(classId)}/restore`, { expectedVersion });
}

export async function purgeClass(classId: string, expectedVersion: number): Promise<void> {
  await changeClasses('POST', `${classPath(classId)}/purge`, { expectedVersion });
}
