import { isRecord } from '#core/is-record.ts';
import type { DataMode } from './transport.ts';

export interface ApiErrorInfo {
  code: string | null;
  message: string;
  requestId: string | null;
  details: unknown;
}

/** A request that failed. The message is meant for the person at the screen. */
export class KelvoApiError extends Error {
  /** An area may give its failures a name of their own, by which error reports tell them apart. */
  override readonly name: string;
  /** Null when no answer came: then nobody knows whether a write was done. */
  readonly status: number | null;
  readonly code: string | null;
  readonly requestId: string | null;
  readonly details: unknown;

  constructor(
    { message, code = null, requestId = null, details = null }: { message: string } & Partial<ApiErrorInfo>,
    status: number | null,
    name = 'KelvoApiError',
  ) {
    super(message);
    this.name = name;
    this.status = status;
    this.code = code;
    this.requestId = requestId;
    this.details = details;
  }
}

/** Whether the service refused with one of these. */
export const hasStatus = (error: unknown, ...statuses: number[]): error is KelvoApiError =>
  error instanceof KelvoApiError && error.status !== null && statuses.includes(error.status);

/** Whether the service has said yes or no. What broke off on the way may have been done all the same. */
export const isAnswered = (error: unknown) =>
  error instanceof KelvoApiError && error.status !== null && error.status < 500;

/** A write was refused before it was sent: the page shown may not write, or nobody is signed in. */
export class PreviewWriteBlockedError extends Error {
  override readonly name = 'PreviewWriteBlockedError';
  readonly method: string;
  readonly path: string;
  readonly dataMode: DataMode;

  constructor(method: string, path: string, dataMode: DataMode) {
    super(`${dataMode} 页面禁止执行 ${method} 写请求`);
    this.method = method;
    this.path = path;
    this.dataMode = dataMode;
  }
}

/** An answer was asked for under an account, role or session that is no longer the selected one. */
export class AccountContextChangedError extends Error {
  override readonly name = 'AccountContextChangedError';

  constructor() {
    super('账号上下文已变化，已忽略过期响应');
  }
}

function nonEmptyText(value: unknown): string | null {
  return typeof value === 'string' && value !== '' ? value : null;
}

/** Reads the error part of a failed answer. `body` is its parsed JSON, or nothing. */
export function parseErrorEnvelope(response: Response, body: unknown, fallbackMessage: string): ApiErrorInfo {
  const bodyError = isRecord(body) ? body.error : undefined;
  const error = isRecord(bodyError) ? bodyError : {};
  return {
    code: nonEmptyText(error.code),
    message: nonEmptyText(error.message) ?? nonEmptyText(bodyError) ?? fallbackMessage,
    requestId: typeof error.requestId === 'string' ? error.requestId : response.headers.get('X-Request-Id'),
    details: error.details ?? null,
  };
}

export function throwApiError(response: Response, body: unknown, fallbackMessage: string): never {
  throw new KelvoApiError(parseErrorEnvelope(response, body, fallbackMessage), response.status);
}

export function isAbortError(error: unknown): boolean {
  return isRecord(error) && error.name === 'AbortError';
}

/** Somebody else has changed the record since it was read. */
export const isVersionConflictError = (error: unknown): boolean =>
  error instanceof Error && 'code' in error && error.code === 'VERSION_CONFLICT';

/** Shown when a save was refused because somebody else had saved first, and the page has read the newest version. */
export const STALE = '内容已在别处更新，请核对后再次保存';

/** The text to show for a failure beside the field or button that it concerns. */
export function messageOf(error: unknown, fallback: string): string {
  if (error instanceof TypeError) return '网络异常，请检查连接'; // the browser's own words are English
  return error instanceof Error && error.message ? error.message : fallback;
}
