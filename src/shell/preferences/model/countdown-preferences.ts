import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { distinct, flag, textOrNull, wholeNumber } from './schemas.ts';

const examTypes = ['gaokao', 'zhongkao', 'huikao'] as const;
export type ExamType = (typeof examTypes)[number];

const countdownEvent = z.object({
  id: trimmedText(64),
  name: trimmedText(32),
  targetDate: z.string().check(z.trim(), z.regex(/^\d{4}-\d{2}-\d{2}$/)),
});
export type CountdownEvent = z.output<typeof countdownEvent>;

export const countdownEvents = z.array(countdownEvent).check(z.maxLength(50), distinct('id'));

/** Where and when the exams are held differs from province to province. */
export const countdownPresetDates = z.partialRecord(
  z.enum(examTypes),
  z.object({ month: wholeNumber(1, 12), day: wholeNumber(1, 31), durationDays: wholeNumber(1, 30) }),
);
export type CountdownPresetDates = z.output<typeof countdownPresetDates>;

export const countdownCard = z.object({
  enabled: flag,
  /** `preset:` and an exam, or `custom:` and the id of an own day. */
  source: textOrNull(z.regex(/^(preset:(zhongkao|gaokao|huikao)|custom:[A-Za-z0-9-]{1,64})$/)),
  daysOnly: flag,
});
export type CountdownCardSetting = z.output<typeof countdownCard>;
