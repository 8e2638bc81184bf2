import type { KeptTrace } from './chart.ts';
import type { SceneKey } from './scene.ts';
import type { Session } from './session.ts';

const KEY = 'mossden.running';

/** All that a page loaded anew in the middle of a session needs to go on with it. */
export interface Evening {
  session: Session;
  trace: KeptTrace;
  scene: SceneKey;
  seed: number;
  sensor: { device: string; floor: number; margin: number; slack: number };
}

/** Kept with the tab while the session runs: a second tab has its own, and closing the tab forgets it. */
export function keepEvening(evening: Evening): void {
  try {
    sessionStorage.setItem(KEY, JSON.stringify(evening));
  } catch {
    // Without storage a reload begins anew.
  }
}

export function forgetEvening(): void {
  try {
    sessionStorage.removeItem(KEY);
  } catch {
    // Nothing was kept either.
  }
}

/** None once its time is over. */
export function readEvening(now: number): Evening | undefined {
  try {
    const evening = JSON.parse(sessionStorage.getItem(KEY) ?? 'null') as Evening | null;
    if (evening && now < evening.session.t0 + 1000 * evening.session.total) return evening;
  } catch {
    // Unreadable is as good as none.
  }
  return undefined;
}
