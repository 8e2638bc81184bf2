import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { isRecord } from '#core/is-record.ts';
import { LOAD_PHRASES, MissingFileError, namesLoadFailure } from '#core/late/bring-files.ts';
import { mayLeavePage } from '#core/page/unsaved-work.ts';
import { isPageThere } from '#core/request/connection.ts';
import { apiFetch } from '#core/request/transport.ts';

interface ClientError {
  message: string;
  stack?: string;
  componentStack?: string;
  /** Where it happened; the page shown when absent. */
  route?: string;
  [extra: string]: unknown;
}

const SEND_DELAY_MS = 2_000;
const MAX_QUEUED = 20;
const RELOAD_WINDOW_MS = 30_000;

let queue: ClientError[] = [];
const seenSinceLastSend = new Set<string>();

/** Tells the service of an error, soon and at most once per batch. Never throws. */
export function reportClientError(event: ClientError): void {
  try {
    const key = `${event.route ?? ''}|${event.message.slice(0, 120)}`;
    if (seenSinceLastSend.has(key)) return;
    seenSinceLastSend.add(key);
    if (queue.length >= MAX_QUEUED) queue.shift();
    queue.push({ route: location.pathname, browser: browserFamily(navigator.userAgent), ...event });
    if (queue.length === 1) setTimeout(sendQueue, SEND_DELAY_MS);
  } catch {
    // Telling of an error must not become one.
  }
}

function sendQueue(): void {
  const events = queue;
  queue = [];
  seenSinceLastSend.clear();
  if (isGuestPreview()) return; // the refused write would open the login dialog
  apiFetch('/api/kelvo/v1/telemetry/errors', {
    method: 'POST',
    credentials: 'include',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ events }),
  }).catch(() => {});
}

export function browserFamily(userAgent: string): string {
  const names = (part: string) => userAgent.includes(part);
  if (names('Chrome') && !names('Edg')) return 'chrome';
  if (names('Safari') && !names('Chrome')) return 'safari';
  if (names('Edg')) return 'edge';
  return names('Firefox') ? 'firefox' : 'other';
}

export function errorTelemetryPayload(error: unknown, extra: Partial<ClientError> = {}): ClientError {
  return error instanceof Error
    ? { message: error.message, stack: error.stack, ...extra }
    : { message: error == null ? 'unknown error' : String(error), ...extra };
}

const MODULE_FILE = /(^|\/)assets\/[^/?#]+\.js([?#\s]|$)/i;

function describe(error: unknown): string {
  if (error instanceof Error) return `${error.name}: ${error.message}`;
  if (isRecord(error)) return [error.name, error.message].filter((part) => typeof part === 'string').join(': ');
  return String(error ?? '');
}

/** Whether a part of the page could not be had; else the error is of another kind. */
export const isModuleLoadFailure = (error: unknown): boolean => namesLoadFailure(describe(error));

const LEAVING_MS = 10_000;
let leavingAt = 0;

/**
 * The page is about to be left, which breaks off what it was fetching: no reason to reload, which would overtake the way to
 * the other page. It may stay after all, as when a file is downloaded.
 */
export function noteLeaving(): void {
  leavingAt = Date.now();
}

/**
 * Reloads at most once in 30 seconds, which `markKey` remembers; not without a connection, when the browser's own error
 * page would take the page's place, and not before the teacher gave up what is unsaved.
 */
async function reloadOnce(markKey: string, reload: (now: string) => void, onRepeat = () => {}): Promise<void> {
  if (Date.now() - leavingAt < LEAVING_MS || !(await isPageThere())) return;
  const reloadedAt = Number(sessionStorage.getItem(markKey));
  if (reloadedAt > 0 && Date.now() - reloadedAt < RELOAD_WINDOW_MS) return onRepeat();
  if (!mayLeavePage({ byReload: true })) return;
  const now = String(Date.now());
  sessionStorage.setItem(markKey, now);
  reload(now);
}

/** The file is there, and only the connection isn't: a reload brings nothing. */
const isOutOfReach = (error: unknown) => error instanceof MissingFileError && !error.isGone;

let reloadAdviceShown = false;

function adviseReload(): void {
  if (reloadAdviceShown) return;
  reloadAdviceShown = true;
  alert('页面已更新，请手动刷新');
}

/** For the window's handlers: reloads the page when the error is a failed module load, and says whether it is one. */
export function reloadOnModuleLoadFailure(error: unknown, details: { message?: string; url?: string } = {}): boolean {
  const subject = `${describe(error)} ${details.message ?? ''} ${details.url ?? ''}`;
  if (!namesLoadFailure(subject) && !MODULE_FILE.test(subject)) return false;
  if (!isOutOfReach(error)) reloadOnce('kv-chunk-reload', () => location.reload(), adviseReload).catch(() => {});
  return true;
}

/** For the error boundary, whose own panel stays when this does nothing: the same, past any cache. */
export function reloadWithAssetRefresh(error: unknown): void {
  const message = error instanceof Error ? error.message : String(error ?? '');
  if (!LOAD_PHRASES.some((phrase) => message.includes(phrase)) || isOutOfReach(error)) return;
  reloadOnce('kelvo:stale-chunk-reload-at', (now) => {
    const address = new URL(location.href);
    address.searchParams.set('_asset_refresh', now);
    location.replace(address.href);
  }).catch(() => {});
}
