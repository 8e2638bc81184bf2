import { browserStore, holdingStore } from '#core/browser-store.ts';

const MOST_PRESETS = 20;

/** Whatever was stored, as whole texts, each once. */
export function loadCustomReminderPresets(stored: unknown): string[] {
  const texts = Array.isArray(stored) ? stored.filter((text) => typeof text === 'string') : [];
  return [...new Set(texts.map((text) => text.trim()).filter(Boolean))].slice(0, MOST_PRESETS);
}

/** The teacher's own texts, the latest first. They live in this browser. */
export const customReminderPresets = holdingStore(
  browserStore('kelvo.personal-reminder-presets.v1', loadCustomReminderPresets),
);

export const withPreset = (presets: readonly string[], text: string): string[] =>
  [text, ...presets.filter((other) => other !== text)].slice(0, MOST_PRESETS);

export const builtInPresets = (subject: string | null): string[] => [
  '去门卫室拿东西',
  '下课打电话回家里',
  ...(subject ? [`过来${subject}老师办公室`] : []),
];
