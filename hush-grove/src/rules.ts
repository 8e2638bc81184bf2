export const WARN_AT = 2;
export const PAUSE_AT = 8;
export const RESUME_AT = 5;
/** Quiet longer than this ends a noise; shorter dips are part of it. */
export const CLEAR_OVER = 0.6;
export const THRESHOLD_BEEP_COOLDOWN_SEC = 30;
export const THRESHOLD_CAPTURE_COOLDOWN_OPTIONS_SEC = [30, 60, 120] as const;
export const DEFAULT_THRESHOLD_CAPTURE_COOLDOWN_SEC = 60;
export const HUSH_GROVE_DURATION_MINUTES_MIN = 1;
export const HUSH_GROVE_DURATION_MINUTES_MAX = 240;
export const DEFAULT_HUSH_GROVE_DURATION_MINUTES = 40;

/** All times in seconds. */
export interface RuleState {
  overFor: number;
  quietFor: number;
  warning: boolean;
  paused: boolean;
  interruptions: number;
  effQuiet: number;
}

export interface ThresholdBeepState {
  elevated: boolean;
  lastPlayedAt: number;
}

export interface ThresholdCaptureState {
  lastCapturedAt: number;
}

function clampMinutes(minutes: number): number {
  return Math.min(HUSH_GROVE_DURATION_MINUTES_MAX, Math.max(HUSH_GROVE_DURATION_MINUTES_MIN, minutes));
}

function readNumber(value: unknown): number {
  if (typeof value === 'number') return value;
  return typeof value === 'string' && value.trim() !== '' ? Number(value) : Number.NaN;
}

export function normalizeHushGroveDurationMinutes(
  value: unknown,
  fallback: unknown = DEFAULT_HUSH_GROVE_DURATION_MINUTES,
): number {
  const minutes = readNumber(value);
  if (Number.isSafeInteger(minutes)) return clampMinutes(minutes);
  return Number.isSafeInteger(fallback) ? clampMinutes(fallback as number) : DEFAULT_HUSH_GROVE_DURATION_MINUTES;
}

/** Judges one frame of `wall` seconds; changes the state in place. */
export function stepRules<State extends RuleState>(state: State, over: boolean, wall: number): State {
  if (over) {
    state.overFor += wall;
    state.quietFor = 0;
  } else {
    state.quietFor += wall;
    if (state.quietFor > CLEAR_OVER) state.overFor = 0;
  }
  if (!state.paused && state.overFor >= PAUSE_AT) {
    state.paused = true;
    state.interruptions += 1;
  }
  if (state.paused && state.quietFor >= RESUME_AT) {
    state.paused = false;
    state.overFor = 0;
  }
  state.warning = !state.paused && state.overFor >= WARN_AT;
  if (!over && !state.paused) state.effQuiet += wall;
  return state;
}

export function makeThresholdBeepState(): ThresholdBeepState {
  return { elevated: false, lastPlayedAt: Number.NEGATIVE_INFINITY };
}

/** Due when the room turns from quiet to loud; a crossing within the cooldown is dropped for good. */
export function shouldPlayThresholdBeep(state: ThresholdBeepState, over: boolean, nowSec: number): boolean {
  const crossed = over && !state.elevated;
  state.elevated = over;
  if (!crossed || nowSec - state.lastPlayedAt < THRESHOLD_BEEP_COOLDOWN_SEC) return false;
  state.lastPlayedAt = nowSec;
  return true;
}

export function makeThresholdCaptureState(): ThresholdCaptureState {
  return { lastCapturedAt: Number.NEGATIVE_INFINITY };
}

/** Due at once when the room is loud, then again each time the interval has run out and it still is. */
export function shouldCaptureThreshold(
  state: ThresholdCaptureState,
  over: boolean,
  nowSec: number,
  cooldownSec: unknown = DEFAULT_THRESHOLD_CAPTURE_COOLDOWN_SEC,
): boolean {
  const interval = Math.max(1, Number(cooldownSec) || DEFAULT_THRESHOLD_CAPTURE_COOLDOWN_SEC);
  if (!over || nowSec - state.lastCapturedAt < interval) return false;
  state.lastCapturedAt = nowSec;
  return true;
}
