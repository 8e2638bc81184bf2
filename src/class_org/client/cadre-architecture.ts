/*
 * Loads and saves the cadre chart of a class and checks what the server answers before the page
 * sees it. Both calls end in checkCadreArchitecture, which tests the envelope and then hands a
 * store that is not null to readStore for parsing.
 */
import { isRecord } from '#core/is-record.ts';
import type { CadreArchitecture } from '../contract/cadre-architecture.ts';
import type { CadreStore } from '../model/cadre/cadre-store.ts';
import { readCadreStore } from '../model/cadre/parse-cadre-store.ts';
import { cadreRequest, cadreWrite } from './cadre-request.ts';

const pathOf = (classId: string) => `classes/${encodeURIComponent(classId)}/cadre-architecture`;

export async function fetchCadreArchitecture(
  classId: string,
  className: string,
  signal?: AbortSignal,
): Promise<CadreArchitecture> {
  return checkCadreArchitecture(await cadreRequest(pathOf(classId), { signal }), classId, className);
}

/** Refused with 409 when somebody else has saved since `expectedVersion`. */
export async function saveCadreArchitecture({
  classId,
  expectedVersion,
  store,
  idempotencyKey,
}: {
  classId: string;
  expectedVersion: number;
  store: CadreStore;
  idempotencyKey?: string;
}): Promise<CadreArchitecture> {
  // Without an idempotencyKey, cadreWrite makes a random one, so a caller that repeats a save
  // under the same key has to pass it.
  const answer = await cadreWrite('PUT', pathOf(classId), { expectedVersion, store }, idempotencyKey);
  return checkCadreArchitecture(answer, classId, store.initialNode?.label || '班级');
}

/**
 * Anything but a record is read as {}, so its version is undefined and it is refused. Version 0
 * passes; -1, 1.5 and "3" do not.
 */
function checkCadreArchitecture(answer: unknown, classId: string, className: string): CadreArchitecture {
  const { version, updatedAt, store, idempotentReplay } = isRecord(answer) ? answer : {};
  const isVersion = typeof version === 'number' && Number.isSafeInteger(version) && version >= 0;
  const isTime = updatedAt === null || typeof updatedAt === 'string';
  if (!isRecord(answer) || answer.classId !== classId || !isVersion || !isTime) {
    throw new Error('班干部云架构返回格式无效');
  }
  return {
    classId,
    version,
    store: store === null ? null : readStore(store, className),
    updatedAt,
    ...(typeof idempotentReplay === 'boolean' && { idempotentReplay }),
  };
}

/**
 * Puts a message for the page over the parser's error and keeps that error as the cause.
 */
function readStore(store: unknown, className: string): CadreStore {
  try {
    return readCadreStore(store, className);
  } catch (error) {
    throw new Error('班干部云架构内容无效，已保留本地数据', { cause: error });
  }
}
