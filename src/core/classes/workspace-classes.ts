import * as z from 'zod/mini';
import { demoClasses } from '#core/guest/demo-class.ts';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { isRecord } from '#core/is-record.ts';
import { numberOr, numberOrNull, textOr, textOrNull, wholeVersion } from '#core/request/answer-fields.ts';
import { rowOf } from '#core/request/answer-rows.ts';
import { messageOf } from '#core/request/errors.ts';
import { readRequestContext } from '#core/request/request-context.ts';
import { textOf } from '#core/request/text-of.ts';
import { type ContextScope, fetchInScope, readJson, scopeContextHeaders } from '#core/request/transport.ts';

/** A row without id or name is no class. */
const classRecord = rowOf({
  id: z.string(),
  /** The account that owns the class. For an invited colleague it is not the selected one. */
  accountId: textOrNull,
  code: textOrNull,
  name: z.string(),
  status: textOr('ACTIVE'),
  type: z.catch(z.enum(['CLASS', 'CLUB']), 'CLASS'),
  version: z.catch(wholeVersion, 1),
  studentCount: numberOr(0),
  archivedStudentCount: numberOrNull,
  assignedRole: textOrNull,
});
export type ClassRecord = z.output<typeof classRecord>;
export type ClassGroupType = ClassRecord['type'];

export type ClassListResult =
  | { kind: 'ready'; classes: ClassRecord[] }
  | { kind: 'unavailable'; message: string; httpStatus?: number; code?: string };

export const CLASS_LIST_CACHE_TTL_MS = 15_000;

const classListResultCache = new Map<string, { arrivedAt: number; result: ClassListResult }>();
const classListInFlight = new Map<string, Promise<ClassListResult>>();

export const normalizeClassRecord = (row: unknown): ClassRecord | null => z.safeParse(classRecord, row).data ?? null;

export async function fetchWorkspaceClasses(scope?: ContextScope): Promise<ClassListResult> {
  try {
    const response = await fetchInScope('/api/kelvo/v1/roster/classes', scope);
    const body = await readJson(response);
    const answer = isRecord(body) ? body : {};
    if (!response.ok || answer.ok !== true || !Array.isArray(answer.data)) {
      const error = isRecord(answer.error) ? answer.error : {};
      return {
        kind: 'unavailable',
        message: textOf(error.message) || '暂时无法读取班级数据',
        httpStatus: response.status,
        ...(typeof error.code === 'string' && { code: error.code }),
      };
    }
    return { kind: 'ready', classes: answer.data.flatMap((row) => normalizeClassRecord(row) ?? []) };
  } catch (error) {
    return { kind: 'unavailable', message: messageOf(error, '暂时无法连接班级服务') };
  }
}

/** Made of the headers that the request will send: an empty role is not the same as none. */
function cacheKey(scope?: ContextScope): string {
  const headers = scopeContextHeaders(scope);
  return JSON.stringify([
    readRequestContext().sessionKey,
    headers['X-Kelvo-Account-Context'] ?? null,
    headers['X-Kelvo-Role-Context'] ?? null,
  ]);
}

/**
 * The classes of the selection, or of the scope given. Screens that ask at the same time share one read,
 * and its result serves for 15 seconds. An abort frees only its caller.
 */
export async function listWorkspaceClasses(signal?: AbortSignal, scope?: ContextScope): Promise<ClassListResult> {
  if (isGuestPreview()) return { kind: 'ready', classes: demoClasses() };

  const key = cacheKey(scope);
  const cached = classListResultCache.get(key);
  if (cached && Date.now() - cached.arrivedAt < CLASS_LIST_CACHE_TTL_MS) {
    return withAbortSignal(Promise.resolve(cached.result), signal);
  }
  return withAbortSignal(classListInFlight.get(key) ?? startRead(key, scope), signal);
}

function startRead(key: string, scope?: ContextScope): Promise<ClassListResult> {
  const read = fetchWorkspaceClasses(scope).then((result) => {
    // After `clearClassListCache` this read is an old one: it may not know the class just created.
    if (classListInFlight.get(key) === read) {
      classListInFlight.delete(key);
      if (result.kind === 'ready') classListResultCache.set(key, { arrivedAt: Date.now(), result });
    }
    return result;
  });
  classListInFlight.set(key, read);
  return read;
}

/**
 * The selection's classes as this page last read them, to show until they are read again. Undefined when the class
 * asked for is missing there: it may have been created since.
 */
export function lastReadClasses(askedId: string | null): ClassRecord[] | undefined {
  const last = classListResultCache.get(cacheKey())?.result;
  if (last?.kind !== 'ready' || (askedId && !last.classes.some(({ id }) => id === askedId))) return undefined;
  return last.classes;
}

/** After each write to the roster, so that the next call sees it. */
export function clearClassListCache(): void {
  classListResultCache.clear();
  classListInFlight.clear();
}

const CLASSES_CHANGED = 'kelvo:workspace-classes-change';

/** A class was made, renamed or removed: whoever shows the list reads it again. */
export function announceClassesChanged(): void {
  clearClassListCache();
  if (typeof window !== 'undefined') window.dispatchEvent(new Event(CLASSES_CHANGED));
}

export function onClassesChanged(listener: () => void): () => void {
  window.addEventListener(CLASSES_CHANGED, listener);
  return () => window.removeEventListener(CLASSES_CHANGED, listener);
}

export function withAbortSignal<Result>(pending: Promise<Result>, signal?: AbortSignal): Promise<Result> {
  if (!signal) return pending;
  return new Promise((resolve, reject) => {
    const abort = () => reject(new DOMException('Aborted', 'AbortError'));
    if (signal.aborted) return abort();
    signal.addEventListener('abort', abort, { once: true });
    pending.then(resolve, reject).finally(() => signal.removeEventListener('abort', abort));
  });
}
