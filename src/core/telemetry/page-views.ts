/*
 * Queues one event for each change to a page that has a page id and sends the events in batches
 * under a visitor id kept in local storage. `observe` fills the queue and starts a timer, `flush`
 * empties it, and `getTrafficCollector` builds the page's single collector, which is also flushed
 * on `pagehide`. Events taken from the queue are not put back, whether the visitor id is missing
 * or the send fails.
 */
import { randomUuidV4 } from '#core/random-uuid.ts';
import type { RouteDescriptor } from '#core/registries/routes.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { telemetryPageId } from './page-id.ts';
import { sendAnonymously } from './send-anonymously.ts';

interface TrafficEvent {
  eventId: string;
  pageId: string;
}

export interface TrafficBatch {
  visitorId: string;
  events: TrafficEvent[];
}

export const TRAFFIC_PATH = '/api/kelvo/v1/platform/traffic/events';
const VISITOR_KEY = 'kelvo.platform.traffic.visitor.v1';
const UUID_V4 = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;
const SEND_DELAY_MS = 5_000;
const MAX_EVENTS = 50;

interface TrafficConfig {
  isEnabled: boolean;
  randomUuid: () => string | null;
  /** Asked at each use: reaching it may throw. */
  storage: () => Storage;
  send: (batch: TrafficBatch) => Promise<void>;
}

/** Counts one view for each path visited and sends them in batches. */
export function createTrafficCollector({ isEnabled, randomUuid, storage, send }: TrafficConfig) {
  let queue: TrafficEvent[] = [];
  let lastPath: string | null = null;
  let keptVisitorId: string | null = null;
  let isSending = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function storedVisitorId(): string | null {
    const id = storage().getItem(VISITOR_KEY) ?? '';
    return UUID_V4.test(id) ? id.toLowerCase() : null;
  }

  /** Two tabs may draw an id at the same moment: what storage holds afterwards counts. */
  function visitorId(): string | null {
    try {
      const stored = storedVisitorId();
      if (stored) {
        keptVisitorId = stored;
        return stored;
      }
    } catch {
      // Without storage one id serves for the life of the page.
    }
    // An id already in memory comes before a new one, so storage that fails or is cleared doesn't
    // change the visitor within the page.
    keptVisitorId ??= randomUuid()?.toLowerCase() ?? null;
    if (!keptVisitorId) return null;
    try {
      storage().setItem(VISITOR_KEY, keptVisitorId);
      keptVisitorId = storedVisitorId() ?? keptVisitorId;
    } catch {
      // As above.
    }
    return keptVisitorId;
  }

  function sendLater(): void {
    // A running timer is kept, so later views join its batch instead of postponing it: views at 0
    // s and 4 s both leave at 5 s.
    timer ??= setTimeout(() => {
      timer = undefined;
      flush();
    }, SEND_DELAY_MS);
  }

  function flush(force = false): void {
    if (!isEnabled || queue.length === 0) return;
    // While a send is under way an ordinary flush waits for another delay. A forced one can't,
    // since the page is going away.
    if (isSending && !force) {
      sendLater();
      return;
    }
    clearTimeout(timer);
    timer = undefined;
    const visitor = visitorId();
    const events = queue.slice(0, MAX_EVENTS);
    queue = queue.slice(MAX_EVENTS);
    if (!visitor) return;
    // Only the send that raised `isSending` lowers it; a forced send that overlaps it leaves the
    // flag alone.
    const isFirst = !isSending;
    isSending = true;
    const settle = () => {
      if (isFirst) isSending = false;
    };
    send({ visitorId: visitor, events }).then(settle, settle);
  }

  function observe(path: string, route: RouteDescriptor | undefined): void {
    if (!isEnabled || path === lastPath) return;
    // Set even for a page without an id, so going from a page to a console and back counts the
    // page twice.
    lastPath = path;
    const pageId = telemetryPageId(route);
    if (!pageId || !visitorId()) return;
    const eventId = randomUuid()?.toLowerCase();
    if (!eventId) return;
    if (queue.length < MAX_EVENTS) queue.push({ eventId, pageId });
    sendLater();
  }

  return { observe, flush };
}

let collector: ReturnType<typeof createTrafficCollector> | undefined;

export function getTrafficCollector() {
  if (!collector) {
    const created = createTrafficCollector({
      isEnabled: !isDemoBuild,
      randomUuid: randomUuidV4,
      storage: () => localStorage,
      send: (batch) => sendAnonymously(TRAFFIC_PATH, batch),
    });
    window.addEventListener('pagehide', () => created.flush(true));
    collector = created;
  }
  return collector;
}
