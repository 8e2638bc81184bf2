import { isRecord } from '#core/is-record.ts';
import { isAbortError, parseErrorEnvelope } from '#core/request/errors.ts';
import { apiFetch, contextHeaders, readJson } from '#core/request/transport.ts';
import { noteServiceTime } from './service-time.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';

/** Its message is meant for people. Nothing else shows it: whoever calls does. */
export class AnnouncementsApiError extends Error {
  override readonly name = 'AnnouncementsApiError';
  /** Null when no answer came. */
  readonly status: number | null;
  readonly code: string | null;
  readonly requestId: string | null;

  constructor(
    message: string,
    status: number | null = null,
    code: string | null = null,
    requestId: string | null = null,
  ) {
    super(message);
    this.status = status;
    this.code = code;
    this.requestId = requestId;
  }
}

function unreachable(error: unknown): never {
  if (isAbortError(error)) throw error;
  throw new AnnouncementsApiError('暂时无法连接班级公告服务，请检查网络后重试。');
}

/** The answer's `data`. `conflictMessage` takes the place of what the service says to a 409. */
export async function sendDisplayRequest(
  path: string,
  init: RequestInit = {},
  conflictMessage?: string,
): Promise<unknown> {
  const headers = new Headers({ Accept: 'application/json' });
  if (init.body) headers.set('Content-Type', 'application/json');
  for (const [name, value] of Object.entries(contextHeaders())) headers.set(name, value);
  for (const [name, value] of new Headers(init.headers)) headers.set(name, value);

  const sent = apiFetch(`${DAILY_WORK}/${path}`, { credentials: 'include', cache: 'no-store', ...init, headers });
  const response = await sent.catch(unreachable);
  noteServiceTime(response);
  const body = await readJson(response).catch(unreachable);
  if (response.ok && isRecord(body) && body.ok === true) return body.data;

  const { status } = response;
  const { message, code, requestId } = parseErrorEnvelope(response, body, '班级公告服务暂时不可用');
  const ownMessage = status === 401 ? '登录已过期，请重新登录。' : status === 409 ? conflictMessage : undefined;
  throw new AnnouncementsApiError(ownMessage ?? message, status, code, requestId);
}
