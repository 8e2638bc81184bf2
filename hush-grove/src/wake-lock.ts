let wanted = false;
let lock: WakeLockSentinel | undefined;

/** A classroom computer would otherwise turn its screen off in the middle of the evening. */
export function keepScreenOn(): void {
  wanted = true;
  request();
}

export function letScreenSleep(): void {
  wanted = false;
  lock?.release().catch(() => {});
  lock = undefined;
}

async function request(): Promise<void> {
  // Browsers without wake locks, and those that refuse one, keep their own settings.
  lock = await navigator.wakeLock?.request('screen').catch(() => undefined);
  if (!wanted) letScreenSleep();
}

/** A hidden page loses its lock. */
document.addEventListener('visibilitychange', () => {
  if (wanted && document.visibilityState === 'visible') request();
});
