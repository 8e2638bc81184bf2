import type * as z from 'zod/mini';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { createDataClient } from './data-client.ts';
import { isAnswered } from './errors.ts';
import { readAnswer } from './read-answer.ts';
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
