import { padTwoDigits } from '#core/time/school-dates.ts';

const MOST_MINUTES = 120;

/** A period of the lesson, by the clock: how long is left depends on no timer's punctuality. */
export interface ClassroomCountdown {
  totalMs: number;
  /** What was left when it last stood still. */
  restMs: number;
  /** When it ends; null while it stands still. */
  endsAt: number | null;
  isStarted: boolean;
}

export function countdownOf(minutes: number): ClassroomCountdown {
  const totalMs = Math.min(Math.max(Math.round(minutes), 1), MOST_MINUTES) * 60_000;
  return { totalMs, restMs: totalMs, endsAt: null, isStarted: false };
}

export const startFresh = ({ totalMs }: ClassroomCountdown, now: number): ClassroomCountdown => ({
  totalMs,
  restMs: totalMs,
  endsAt: now + totalMs,
  isStarted: true,
});

type Running = Pick<ClassroomCountdown, 'endsAt' | 'restMs'>;

const msLeft = ({ endsAt, restMs }: Running, now: number) => (endsAt === null ? restMs : Math.max(0, endsAt - now));

export const secondsLeft = (countdown: Running, now: number): number => Math.ceil(msLeft(countdown, now) / 1_000);

/** Start, pause, go on, once more: whatever is next. */
export function pressCountdown(countdown: ClassroomCountdown, now: number): ClassroomCountdown {
  const restMs = msLeft(countdown, now);
  if (restMs === 0) return startFresh(countdown, now);
  if (countdown.endsAt === null) return { ...countdown, endsAt: now + restMs, isStarted: true };
  return { ...countdown, restMs, endsAt: null };
}

/** Two digits each, but the minutes may be a hundred and more. */
export const clockText = (seconds: number): string =>
  `${padTwoDigits(Math.floor(seconds / 60))}:${padTwoDigits(seconds % 60)}`;
