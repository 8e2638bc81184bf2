import { localDateString } from '#core/kit/calendar-days.ts';
import { calendarDaysBetween } from '#core/time/school-dates.ts';
import {
  type CountdownState,
  computeDateCountdown,
  computeExamCountdown,
  effectiveCountdownPresets,
  ownCountdownColor,
} from '../calendar/countdowns.ts';
import type { PreferenceValues } from '../preferences/model/preference-keys.ts';

interface CountdownCardView {
  label: string;
  emoji: string;
  color: string;
  state: CountdownState;
  /** The day that it counts to. */
  day: string;
}

/** How far a day is by dates alone, as people count: a number of days, or a word. */
export function daysUntil({ state, day }: Pick<CountdownCardView, 'state' | 'day'>, now: Date): number | string {
  if (state.phase === 'passed') return '已结束';
  const days = calendarDaysBetween(localDateString(now), day);
  return ['今天', '明天'][Math.max(0, days)] ?? days;
}

/** What the card counts to; nothing when the chosen day is gone. */
export function countdownCardView(
  { source }: PreferenceValues['personal.countdownCard'],
  events: PreferenceValues['personal.countdownEvents'],
  presetDates: PreferenceValues['personal.countdownPresetDates'],
  now: Date,
): CountdownCardView | null {
  const [, kind, id] = /^(preset|custom):(.*)$/.exec(source ?? '') ?? [];
  const preset = kind === 'preset' && effectiveCountdownPresets(presetDates).find(({ type }) => type === id);
  if (preset) {
    const state = computeExamCountdown(preset, now);
    return {
      label: `${state.targetYear}年${preset.label}`,
      emoji: preset.emoji,
      color: preset.color,
      state,
      day: localDateString(state.examStart),
    };
  }
  const event = kind === 'custom' && events.find((one) => one.id === id);
  if (!event) return null;
  return {
    label: event.name,
    emoji: '⏳',
    color: ownCountdownColor,
    state: computeDateCountdown(event.targetDate, now),
    day: event.targetDate,
  };
}
