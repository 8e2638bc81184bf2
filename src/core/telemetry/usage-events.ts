import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { apiFetch, isDemoBuild } from '#core/request/transport.ts';

interface UsageEvent {
  eventName: string;
  result: 'SUCCESS' | 'FAILURE' | null;
  route: string | null;
  eventId: string;
  schemaVersion: 1;
  clientSurface: 'teacher_web';
  clientOccurredAt: string;
  [extra: string]: unknown;
}
type Extra = Record<string, unknown>;

const PATH = '/api/kelvo/v1/platform/usage-events';
const MAX_QUEUED = 50;
const SEND_DELAY_MS = 5_000;
const RETRY_DELAY_MS = 15_000;

let queue: UsageEvent[] = [];
let sendTimer: ReturnType<typeof setTimeout> | undefined;
const unanswered = new Set<UsageEvent[]>();

function newId(): string {
  if (typeof crypto.randomUUID === 'function') return crypto.randomUUID();
  return `web-${Date.now()}-${Math.random().toString(36).slice(2, 14)}`;
}

/** Never throws: counting must not disturb the work. */
function record(eventName: string, result: UsageEvent['result'], extra?: Extra): void {
  if (isDemoBuild || queue.length >= MAX_QUEUED) return;
  try {
    queue.push({
      eventName,
      result,
      route: location.pathname || null,
      eventId: newId(),
      schemaVersion: 1,
      clientSurface: 'teacher_web',
      clientOccurredAt: new Date().toISOString(),
      ...extra,
    });
    sendTimer ??= setTimeout(sendUsageEvents, SEND_DELAY_MS);
  } catch {}
}

/** Sends what is queued without waiting for more. */
export function sendUsageEvents(): void {
  void sendBatch(takeQueue());
}

function takeQueue(): UsageEvent[] {
  clearTimeout(sendTimer);
  sendTimer = undefined;
  const batch = queue;
  queue = [];
  return batch;
}

async function sendBatch(events: UsageEvent[], isRetry = false): Promise<void> {
  // A guest's write would be refused and open the login dialog.
  if (events.length === 0 || isGuestPreview()) return;
  unanswered.add(events);
  try {
    await apiFetch(PATH, {
      method: 'POST',
      credentials: 'include',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ events }),
    });
    unanswered.delete(events);
  } catch {
    if (isRetry) unanswered.delete(events);
    else setTimeout(() => void sendBatch(events, true), RETRY_DELAY_MS);
  }
}

/** Records what a teacher did. A name that ends in "_failed" is a failure. */
export const trackUsage = (eventName: string, extra?: Extra) =>
  record(eventName, eventName.endsWith('_failed') ? 'FAILURE' : 'SUCCESS', extra);

/** Records that the action of this name failed. */
export const trackUsageFailure = (eventName: string, extra?: Extra) =>
  record(eventName, 'FAILURE', { attemptId: newId(), ...extra });

export const trackPageView = (route?: string) => record('page_view', null, route === undefined ? {} : { route });

/**
 * Called once at start. When the page is closed it sends the queued events, and those still without an answer again:
 * the service counts each id once.
 */
export function flushUsageEventsOnPageHide(): void {
  window.addEventListener('pagehide', () => {
    for (const events of [...unanswered, takeQueue()]) {
      if (events.length === 0) continue;
      const body = new Blob([JSON.stringify({ events })], { type: 'application/json' });
      if (!navigator.sendBeacon?.(PATH, body)) void sendBatch(events);
    }
  });
}
