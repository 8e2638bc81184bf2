import { isAbortError } from '#core/request/errors.ts';
import { beijingToday } from '../model/formats.ts';

const DAY_MS = 86_400_000;
const BEIJING_MS = 8 * 3_600_000;

const untilMidnight = (now: number) => DAY_MS - ((now + BEIJING_MS) % DAY_MS);

export interface PollerCallbacks<Answer> {
  onLoading: () => void;
  onData: (answer: Answer) => void;
  onError: (failure: unknown) => void;
  onDayChange?: () => void;
  /** The page is hidden: nothing is asked until it is seen again. */
  onPause?: () => void;
}

export interface PollerOptions<Answer> {
  everyMs?: number;
  /** The answer is about today: it is asked for on the stroke of Beijing midnight, too. */
  followsToday?: boolean;
  /** The day that an answer is about. One of another day than before is a change of the day. */
  dayOf?: (answer: Answer) => string;
}

/** Reads at once and then again and again while the page is seen, one request at a time. */
export function visibilityPoller<Answer>(
  load: (signal: AbortSignal) => Promise<Answer>,
  { onLoading, onData, onError, onDayChange, onPause }: PollerCallbacks<Answer>,
  { everyMs = 60_000, followsToday = false, dayOf }: PollerOptions<Answer> = {},
) {
  let day = beijingToday();
  let isStopped = false;
  let request: AbortController | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function halt() {
    clearTimeout(timer);
    request?.abort();
  }

  function reach(next: string) {
    if (next !== day) onDayChange?.();
    day = next;
  }

  function refresh() {
    if (isStopped || document.visibilityState !== 'visible') return;
    halt();
    request = new AbortController();
    const { signal } = request;
    if (followsToday) reach(beijingToday());
    onLoading();
    load(signal).then(
      (answer) => {
        if (signal.aborted) return;
        if (dayOf) reach(dayOf(answer));
        onData(answer);
      },
      (failure) => signal.aborted || isAbortError(failure) || onError(failure),
    );
    timer = setTimeout(refresh, followsToday ? Math.min(everyMs, untilMidnight(Date.now())) : everyMs);
  }

  function onVisibility() {
    if (document.visibilityState === 'visible') return refresh();
    halt();
    onPause?.();
  }
  document.addEventListener('visibilitychange', onVisibility);
  refresh();
  return {
    refresh,
    stop() {
      isStopped = true;
      document.removeEventListener('visibilitychange', onVisibility);
      halt();
    },
  };
}
