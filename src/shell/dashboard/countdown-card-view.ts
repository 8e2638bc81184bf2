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
    return { label: `${state.targetYear}年${preset.label}`, emoji: preset.emoji, color: preset.color, state };
  }
  const event = kind === 'custom' && events.find((one) => one.id === id);
  if (!event) return null;
  return {
    label: event.name,
    emoji: '⏳',
    color: ownCountdownColor,
    state: computeDateCountdown(event.targetDate, now),
  };
}
