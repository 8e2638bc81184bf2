import type * as z from 'zod/mini';
import { isRecord } from '#core/is-record.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { createDataClient } from './data-client.ts';
import { isAbortError, isAnswered, messageOf } from './errors.ts';
import { readAnswer } from './read-answer.ts';
import { readNumber } from './read-number.ts';
import { reportApiError } from './report-api-error.ts';
import { type ContextScope, scopeContextHeaders } from './transport.ts';

/** Growth, term comments, duties and more ask their service through here. */
export const DAILY_WORK = '/api/kelvo/v1/daily-work';

export const ofClass = (classId: string, path: string) => `classes/${encodeURIComponent(classId)}/${path}`;

const UNAVAILABLE = '日常工作服务暂时不可用';
const request = createDataClient(UNAVAILABLE);

const requestToRepeat = createDataClient(UNAVAILABLE, (error) => {
  if (isAnswered(error)) reportApiError(error);
});

const UNREADABLE = '日常工作服务返回格式无效';

/** The answer's `data`. A failure has been shown once when it reaches the caller. `path` as "growth-rules?classId=…". */
export const dailyWorkRequest = (path: string, init?: RequestInit): Promise<unknown> =>
  request(`${DAILY_WORK}/${path}`, init);

/**
 * Every call is a write of its own. Whoever may have to repeat one passes its key, and says what became of it when no
 * answer has come. `scope` is for what belongs to another account than the selected one.
 */
export const dailyWorkWrite = (
  method: 'POST' | 'PATCH' | 'PUT' | 'DELETE',
  path: string,
  body?: unknown,
  idempotencyKey?: string,
  scope?: ContextScope,
  signal?: AbortSignal,
) =>
  (idempotencyKey ? requestToRepeat : request)(`${DAILY_WORK}/${path}`, {
    method,
    headers: { ...(scope && scopeContextHeaders(scope)), 'Idempotency-Key': idempotencyKey ?? randomUuidV4() },
    body: JSON.stringify(body),
    signal,
  });

/** What an address of it gives, read by the area's contract. */
export const readDailyWork = async <Schema extends z.core.$ZodType>(
  contract: Schema,
  path: string,
  init?: RequestInit,
) => readAnswer(contract, await dailyWorkRequest(path, init), UNREADABLE);

/** The rows of a list answer. `read` gives null for one that lacks what it needs: it is left out, the others remain. */
export function readRows<Row>(
  answer: unknown,
  read: (row: Record<string, unknown>) => Row | null,
  refusal: string = UNREADABLE,
): Row[] {
  if (!Array.isArray(answer)) throw new Error(refusal);
  return answer.map((row) => (isRecord(row) ? read(row) : null)).filter((row) => row !== null);
}

/** `fallback` stands in for what is missing or no number; nothing and the empty text count as 0. */
export const numberOr = (value: unknown, fallback: number): number => readNumber(value) ?? fallback;

export const numberOrNull = (value: unknown): number | null =>
  value === null || value === '' ? null : (readNumber(value) ?? null);

/** What the user may do in one organisation. */
export interface DailyWorkCapability {
  organizationId: string;
  organizationName: string;
  /** Evaluate, redeem and edit rules, in some class at least. */
  canManagePoints: boolean;
  canManageAttendance: boolean;
  canManageOrgRules: boolean;
}

export type DailyWorkContext =
  | { kind: 'ready'; capabilities: DailyWorkCapability[] }
  | { kind: 'unavailable'; message: string; httpStatus?: number; code?: string };

/** Never fails but by an abort: a page says in its place what is missing. */
export async function fetchDailyWorkContext(signal?: AbortSignal): Promise<DailyWorkContext> {
  try {
    const rows = await dailyWorkRequest('context', { signal });
    if (!Array.isArray(rows)) return { kind: 'unavailable', message: UNREADABLE };
    return { kind: 'ready', capabilities: readRows(rows, readCapability) };
  } catch (error) {
    if (isAbortError(error)) throw error;
    const { status, code } = isRecord(error) ? error : {};
    return {
      kind: 'unavailable',
      message: messageOf(error, '暂时无法连接日常工作服务'),
      ...(typeof status === 'number' && status > 0 && { httpStatus: status }),
      ...(typeof code === 'string' && code !== '' && { code }),
    };
  }
}

function readCapability(row: Record<string, unknown>): DailyWorkCapability | null {
  const { organization_id: organizationId, organization_name: organizationName } = row;
  if (typeof organizationId !== 'string' || typeof organizationName !== 'string') return null;
  return {
    organizationId,
    organizationName,
    canManagePoints: Boolean(row.can_manage_points),
    canManageAttendance: Boolean(row.can_manage_attendance),
    canManageOrgRules: Boolean(row.can_manage_org_rules),
  };
}
