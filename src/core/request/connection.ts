import { LONGEST_SILENCE_MS, withTimeLimit } from './time-limit.ts';

const SURE_MS = 5_000;
const FIRST_PAUSE_MS = 3_000;
const LONGEST_PAUSE_MS = 60_000;

const listeners = new Set<() => void>();
let isAway = false;
let isLooking = false;
let isAwaited = false;
let timer: ReturnType<typeof setTimeout> | undefined;
let pauseMs = FIRST_PAUSE_MS;
let backAt = 0;
let answeredAt = Date.now();

/** Whether the service answers, and has the workbench. */
export async function isPageThere(): Promise<boolean> {
  const ask = (signal: AbortSignal) => fetch('/workbench/', { method: 'HEAD', cache: 'no-store', signal });
  return withTimeLimit(ask, LONGEST_SILENCE_MS).then(
    ({ ok }) => ok,
    () => false,
  );
}

export function noteAnswer(): void {
  answeredAt = Date.now();
}

/** It has answered a moment ago, and nothing speaks against it. */
export const isSurelyConnected = (): boolean =>
  !isAway && navigator.onLine !== false && Date.now() - answeredAt < SURE_MS;

/** Whoever got no answer says so here: from then on the service is looked for until it is back. */
export function noteUnreachable(sentAt = Date.now()): void {
  if (isAway || typeof document === 'undefined') return;
  isAway = true;
  // A service that breaks off what it is asked after each return is left in peace for longer and longer, however long it
  // takes to do so. Only one that has answered since, and was asked this much later, is looked for as soon as at first.
  const hasWorked = answeredAt > backAt && sentAt - backAt > LONGEST_PAUSE_MS;
  pauseMs = hasWorked ? FIRST_PAUSE_MS : Math.min(2 * pauseMs, LONGEST_PAUSE_MS);
  window.addEventListener('online', look);
  document.addEventListener('visibilitychange', look);
  lookLater();
}

/** Not all at the same moment: a whole school waits for the service. */
function lookLater(): void {
  timer = setTimeout(look, pauseMs * (0.5 + Math.random()));
}

async function look(): Promise<void> {
  if (document.hidden) return;
  isAwaited = true;
  if (isLooking) return;
  isLooking = true;
  clearTimeout(timer);
  let isBack = false;
  // When another sign of a connection came during the check, check again.
  while (isAwaited && !isBack) {
    isAwaited = false;
    isBack = await isPageThere();
  }
  isLooking = false;
  if (!isBack) return lookLater();
  isAway = false;
  backAt = Date.now();
  window.removeEventListener('online', look);
  document.removeEventListener('visibilitychange', look);
  tellServiceBack();
}

/** What could not be read is read again. */
export function tellServiceBack(): void {
  for (const listener of [...listeners]) listener();
}

/** Tells when the service answers again after it could not be reached, or a sign-in had ended. */
export function onServiceBack(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
