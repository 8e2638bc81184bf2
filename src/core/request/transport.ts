import { answerGuestRead, isGuestPreview, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { isRecord } from '#core/is-record.ts';
import { pressDone } from '#core/page/after-press.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { sendWrite } from './assistant-writes.ts';
import { noteAnswer, noteUnreachable } from './connection.ts';
import { AccountContextChangedError, isAbortError, PreviewWriteBlockedError } from './errors.ts';
import { firstAnswer } from './first-answers.ts';
import { isTelemetry } from './is-telemetry.ts';
import {
  getSelectedAccountId,
  getSelectedRoleContextId,
  isRequestContextCurrent,
  isSessionKeyCurrent,
  readRequestContext,
} from './request-context.ts';
import { keepPageForSignIn } from './session-over.ts';

/** Whether the page shown may write: only `LIVE` may. */
export type DataMode = 'LIVE' | 'PREVIEW' | 'PLACEHOLDER';

export interface ContextScope {
  accountId: string;
  roleContextId: string | null;
}

export type RequestTarget = string | URL | Request;

const ACCOUNT_HEADER = 'X-Kelvo-Account-Context';
const ROLE_HEADER = 'X-Kelvo-Role-Context';

export const ACCOUNT_UNAVAILABLE_EVENT = 'kelvo:account-unavailable';
export const CONSOLE_CLOSED_EVENT = 'kelvo:console-closed';

/** A development build with the demo switch: it runs without a service. */
export const isDemoBuild = import.meta.env?.DEV === true && import.meta.env.VITE_DEMO_MODE === '1';

let resolveDataMode: (pagePath: string) => DataMode = () => 'LIVE';
let pageBase = '/';

/** The route table tells here, once at start, which pages may write. */
export function registerRouteStatusResolver(resolver: (pagePath: string) => DataMode, basePath = '/'): void {
  resolveDataMode = resolver;
  pageBase = `/${basePath}`.replace(/\/+/g, '/').replace(/\/$/, '') || '/';
}

function pathBelowBase(pathname: string): string {
  if (pageBase === '/') return pathname || '/';
  if (pathname === pageBase) return '/';
  return pathname.startsWith(`${pageBase}/`) ? pathname.slice(pageBase.length) : pathname;
}

export function currentDataMode(): DataMode {
  if (typeof location === 'undefined') return 'LIVE';
  if (isDemoBuild && new URLSearchParams(location.search).get('preview') === '1') return 'PREVIEW';
  return resolveDataMode(pathBelowBase(location.pathname));
}

const isWrite = (method = 'GET') => !/^(GET|HEAD|OPTIONS)$/i.test(method);

/** Looks at the page shown, never at the address requested. */
export function assertWriteAllowed(path: string, method = 'GET', mode: DataMode = currentDataMode()): void {
  const verb = method.toUpperCase();
  if (!isWrite(verb)) return;
  if (isGuestPreview()) {
    requestGuestLogin();
    throw new PreviewWriteBlockedError(verb, path, 'PREVIEW');
  }
  if (mode !== 'LIVE') throw new PreviewWriteBlockedError(verb, path, mode);
}

export function contextHeaders(): Record<string, string> {
  const accountId = getSelectedAccountId();
  const roleContextId = getSelectedRoleContextId();
  return {
    ...(accountId && { [ACCOUNT_HEADER]: accountId }),
    ...(roleContextId && { [ROLE_HEADER]: roleContextId }),
  };
}

/** The headers of an explicit scope, or those of the selection. A scope without role sends an empty role. */
export function scopeContextHeaders(scope?: ContextScope): Record<string, string> {
  return scope ? { [ACCOUNT_HEADER]: scope.accountId, [ROLE_HEADER]: scope.roleContextId ?? '' } : contextHeaders();
}

const methodOf = (target: RequestTarget, init?: RequestInit) =>
  init?.method ?? (target instanceof Request ? target.method : 'GET');

function targetPath(target: RequestTarget): string {
  if (typeof target === 'string') return target;
  return target instanceof URL ? target.pathname : target.url;
}

const REQUEST_ID = /^req_[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;

function requestHeaders(target: RequestTarget, init: RequestInit): Headers {
  const headers = new Headers(target instanceof Request ? target.headers : undefined);
  for (const [name, value] of new Headers(init.headers)) headers.set(name, value);
  if (!REQUEST_ID.test(headers.get('X-Request-Id') ?? '')) headers.set('X-Request-Id', `req_${randomUuidV4()}`);
  for (const [name, value] of Object.entries(contextHeaders())) {
    if (!headers.has(name)) headers.set(name, value);
  }
  return headers;
}

interface TransportOptions {
  /** The request probes an account that is not selected yet: only a new session makes its answer stale. */
  accountContextCandidate?: boolean;
}

/**
 * The guarded fetch: refuses writes where none are allowed, answers guests locally, names the selected
 * account and role, and throws away an answer that arrives after they changed.
 */
export async function apiFetch(
  target: RequestTarget,
  init: RequestInit = {},
  { accountContextCandidate = false }: TransportOptions = {},
): Promise<Response> {
  const path = targetPath(target);
  assertWriteAllowed(path, methodOf(target, init));
  if (isGuestPreview()) return answerGuestRead(path);

  const headers = requestHeaders(target, init);
  const snapshot = readRequestContext();
  const isCurrent = accountContextCandidate
    ? () => isSessionKeyCurrent(snapshot.sessionKey)
    : () => isRequestContextCurrent(snapshot);
  const assertCurrent = () => {
    if (!isCurrent()) throw new AccountContextChangedError();
  };

  const response = await rawFetch(target, { ...init, headers });
  assertCurrent();
  const concernsSelection = !accountContextCandidate && headers.get(ACCOUNT_HEADER) === snapshot.accountId;
  if (response.status === 403 && concernsSelection) void announceRefusal(response.clone(), isCurrent);
  // Also where the caller shows failures itself: what the teacher wanted to save is still on the page.
  if (response.status === 401 && isWrite(init.method)) keepPageForSignIn();
  return guardBody(response, assertCurrent);
}

/** The session gate starts again when the service no longer knows the selected account, that of the console looks again. */
const REFUSALS = new Map<unknown, string>([
  ['ACCOUNT_UNAVAILABLE', ACCOUNT_UNAVAILABLE_EVENT],
  ['CONSOLE_CLOSED', CONSOLE_CLOSED_EVENT],
]);

async function announceRefusal(response: Response, isCurrent: () => boolean): Promise<void> {
  const body: unknown = await response.json().catch(() => null);
  const event = isRecord(body) && isRecord(body.error) && REFUSALS.get(body.error.code);
  if (event && typeof window !== 'undefined' && isCurrent()) window.dispatchEvent(new Event(event));
}

const BODY_READERS = new Set<unknown>(['arrayBuffer', 'blob', 'formData', 'json', 'text']);

/**
 * The same answer, but a body that was read after the selection changed is thrown away, and one that arrives during a
 * press is given after its click: rows that come in between would move the button away.
 */
function guardBody(response: Response, assertCurrent: () => void): Response {
  return new Proxy(response, {
    get(answer, name) {
      // Members of a platform object answer only to the object itself, not to its proxy.
      const member: unknown = Reflect.get(answer, name, answer);
      if (typeof member !== 'function') return member;
      if (name === 'clone') return () => guardBody(answer.clone(), assertCurrent);
      if (!BODY_READERS.has(name)) return member.bind(answer);
      return async () => {
        const body: unknown = await member.call(answer);
        await pressDone();
        assertCurrent();
        return body;
      };
    },
  });
}

/** A read for the selection, or for an account that is being tried. */
export function fetchInScope(path: string, scope?: ContextScope): Promise<Response> {
  const headers = { Accept: 'application/json', ...scopeContextHeaders(scope) };
  const isCandidate = scope !== undefined;
  return apiFetch(
    path,
    { credentials: 'include', cache: 'no-store', headers },
    { accountContextCandidate: isCandidate },
  );
}

/** The platform's fetch, for the few calls that must work on every page and without a session. */
export function rawFetch(target: RequestTarget, init?: RequestInit): Promise<Response> {
  const answer = firstAnswer(target, init);
  if (answer) return Promise.resolve(answer);
  const path = targetPath(target);
  const sentAt = Date.now();
  const send = () =>
    isTelemetry(path)
      ? fetch(target, init)
      : fetch(target, init).then(
          (response) => watchAnswer(response, sentAt),
          (error) => watchFailure(error, sentAt),
        );
  return isWrite(methodOf(target, init)) ? sendWrite(path, send) : send();
}

/** A proxy that can't reach the service answers 502 to 504 itself, without JSON. */
function watchAnswer(response: Response, sentAt: number): Response {
  const isOfService = response.headers.get('Content-Type')?.includes('json');
  if (response.status >= 502 && response.status <= 504 && !isOfService) noteUnreachable(sentAt);
  else noteAnswer();
  return response;
}

function watchFailure(error: unknown, sentAt: number): never {
  if (!isAbortError(error)) noteUnreachable(sentAt);
  throw error;
}

export function readJson(response: Response): Promise<unknown> {
  return response.json().catch((error: unknown) => {
    if (error instanceof SyntaxError) return undefined;
    throw error;
  });
}
