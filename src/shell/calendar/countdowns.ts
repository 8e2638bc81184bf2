/*
 * Computes how long it is until an exam or a day of the teacher's own, and puts that into words.
 * Exam dates first become a window of start and end in a target year, a single day becomes a
 * window from midnight to 23:59:59, and `stateOf` turns either into a phase and the remaining
 * time. The caller passes in `now`, so the functions read no clock and can be called again for
 * every tick.
 */
import { padTwoDigits, splitCalendarDate } from '#core/time/school-dates.ts';
import type { CountdownPresetDates, ExamType } from '../preferences/model/countdown-preferences.ts';

// Countdowns run to the device's own midnight, unlike the calendar, which counts in Shanghai.

export const countdownEventsPreferenceKey = 'personal.countdownEvents';
export const countdownPresetDatesPreferenceKey = 'personal.countdownPresetDates';

export interface CountdownPreset {
  type: ExamType;
  label: string;
  /** 1 to 12. */
  month: number;
  day: number;
  durationDays: number;
  emoji: string;
  color: string;
  /** The name in headlines. */
  beginLabel: string;
}

// biome-ignore format: a table, one row a line
export const examCountdownPresets: readonly CountdownPreset[] = [
  { type: 'gaokao', label: '高考', month: 6, day: 7, durationDays: 3, emoji: '🎓', color: '#ef4444', beginLabel: '高考' },
  { type: 'zhongkao', label: '中考', month: 6, day: 20, durationDays: 3, emoji: '📝', color: '#3b82f6', beginLabel: '中考' },
  { type: 'huikao', label: '会考', month: 6, day: 15, durationDays: 2, emoji: '📋', color: '#22c55e', beginLabel: '会考' },
];

export const ownCountdownColor = '#8b5cf6';

/** The presets on the days that the teacher has set for them. */
export function effectiveCountdownPresets(dates: CountdownPresetDates): CountdownPreset[] {
  // The teacher's dates are spread last and so win over the preset's. A type without dates of its
  // own spreads undefined, which adds nothing.
  return examCountdownPresets.map((preset) => ({ ...preset, ...dates[preset.type] }));
}

export type CountdownPhase = 'upcoming' | 'active' | 'passed';

export interface CountdownState {
  days: number;
  hours: number;
  minutes: number;
  seconds: number;
  /**
   * Whole seconds left, not below 0; the four parts above are split from it.
   */
  totalSeconds: number;
  phase: CountdownPhase;
}

interface ExamCountdownState extends CountdownState {
  targetYear: number;
  examStart: Date;
  examEnd: Date;
}

type ExamDates = Pick<CountdownPreset, 'month' | 'day' | 'durationDays'>;

/**
 * The window closes at 18:00 on the last day. The first day counts as one: day 7 with 3 days gives
 * 7 + 3 - 1 = 9. `Date` counts months from 0, hence `month - 1`, and carries a day past the end of
 * the month into the next one.
 */
export function examWindow({ month, day, durationDays }: ExamDates, year: number): { start: Date; end: Date } {
  return {
    start: new Date(year, month - 1, day),
    end: new Date(year, month - 1, day + durationDays - 1, 18),
  };
}

/** The year of the next exam that isn't over yet. */
export function examTargetYear(dates: ExamDates, now: Date): number {
  const year = now.getFullYear();
  // Strictly later: at the exact end the exam still belongs to this year, in step with
  // `countdownPhase`, which counts the end as active.
  return now > examWindow(dates, year).end ? year + 1 : year;
}

export function countdownPhase(now: Date, start: Date, end: Date): CountdownPhase {
  if (now < start) return 'upcoming';
  return now <= end ? 'active' : 'passed';
}

/** Until the start, then until the end, then nothing. */
function stateOf(now: Date, start: Date, end: Date): CountdownState {
  const phase = countdownPhase(now, start, end);
  const target = phase === 'upcoming' ? start : end;
  // Once passed, the target is the end and the difference negative, so it is held at 0. As an
  // example, 100,000 seconds split into 1 day, 3 hours, 46 minutes and 40 seconds.
  const totalSeconds = Math.max(0, Math.floor((target.getTime() - now.getTime()) / 1_000));
  return {
    days: Math.floor(totalSeconds / 86_400),
    hours: Math.floor((totalSeconds % 86_400) / 3_600),
    minutes: Math.floor((totalSeconds % 3_600) / 60),
    seconds: totalSeconds % 60,
    totalSeconds,
    phase,
  };
}

export function computeExamCountdown(dates: ExamDates, now: Date): ExamCountdownState {
  // The year has to be settled first, as the window is built from it. An exam that is over moves
  // on to next year and so shows as upcoming again.
  const targetYear = examTargetYear(dates, now);
  const { start, end } = examWindow(dates, targetYear);
  return { ...stateOf(now, start, end), targetYear, examStart: start, examEnd: end };
}

export function computeDateCountdown(targetDay: string, now: Date): CountdownState {
  const { year, month, day } = splitCalendarDate(targetDay);
  return stateOf(now, new Date(year, month - 1, day), new Date(year, month - 1, day, 23, 59, 59));
}

/**
 * Hours, minutes and seconds get two digits so that their width holds still while they run; the
 * days stay unpadded.
 */
export function formatCountdownParts({ days, hours, minutes, seconds }: CountdownState) {
  return {
    days: String(days),
    hours: padTwoDigits(hours),
    minutes: padTwoDigits(minutes),
    seconds: padTwoDigits(seconds),
  };
}

export function examCountdownHeadline(
  { beginLabel }: Pick<CountdownPreset, 'beginLabel'>,
  phase: CountdownPhase,
  year: number,
): string {
  const exam = `${year}年${beginLabel}`;
  if (phase === 'upcoming') return `距离${exam}还有`;
  return phase === 'active' ? `${exam}进行中，祝同学们金榜题名！` : `${exam}已结束`;
}

export function customCountdownHeadline(name: string, phase: CountdownPhase): string {
  if (phase === 'upcoming') return `距离「${name}」还有`;
  return phase === 'active' ? `「${name}」正在进行中！` : `「${name}」已结束`;
}
