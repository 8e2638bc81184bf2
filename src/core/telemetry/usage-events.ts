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

function record(eventName: string, result: UsageEvent['result'], extra: Record<string, unknown> = {}): void {
  if (isDemoBuild || queue.length >= MAX_QUEUED) return;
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

/** Records what a teacher did. A name that ends in "_failed" is a failure. Never throws. */
export function trackUsage(eventName: string, extra?: Record<string, unknown>): void {
  try {
    record(eventName, eventName.endsWith('_failed') ? 'FAILURE' : 'SUCCESS', extra);
  } catch {
    // Counting must not disturb the work.
  }
}

/** Records that the action of this name failed. Never throws. */
export function trackUsageFailure(eventName: string, extra?: Record<string, unknown>): void {
  try {
    record(eventName, 'FAILURE', { attemptId: newId(), ...extra });
  } catch {
    // Counting must not disturb the work.
  }
}

/** Does what a teacher asked for and records how it went, under the page on which she asked: she may have left it since. */
export async function trackOutcome<Answer>(eventName: string, action: () => Promise<Answer>): Promise<Answer> {
  const route = location.pathname;
  const answer = await action().catch((error: unknown) => {
    trackUsageFailure(eventName, { route });
    throw error;
  });
  trackUsage(eventName, { route });
  return answer;
}

export function trackPageView(route?: string): void {
  try {
    record('page_view', null, route === undefined ? {} : { route });
  } catch {
    // Counting must not disturb the work.
  }
}

/** Once at start: what is queued leaves with the page, and what was sent without an answer once more. Its ids count once. */
export function flushUsageEventsOnPageHide(): void {
  window.addEventListener('pagehide', () => {
    for (const events of [...unanswered, takeQueue()]) {
      if (events.length === 0) continue;
      const body = new Blob([JSON.stringify({ events })], { type: 'application/json' });
      if (!navigator.sendBeacon?.(PATH, body)) void sendBatch(events);
    }
  });
}
