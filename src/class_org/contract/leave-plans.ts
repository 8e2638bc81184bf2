import * as z from 'zod/mini';
import { fieldBy, filledText, filledTextOrNull, textOrEmpty, wordOf } from '#core/request/answer-fields.ts';
import { listOf } from '#core/request/answer-rows.ts';
import { readCount } from '#core/request/read-number.ts';
import { textOf } from '#core/request/text-of.ts';

/** As 2026-09-01, whatever time comes after it. */
const day = z.pipe(
  fieldBy((value) => /^\d{4}-\d{2}-\d{2}/.exec(textOf(value))?.[0]),
  z.string(),
);

/** Days of leave that parents have entered for their child. */
export const leavePlans = listOf(
  z.object({
    id: filledText,
    studentId: filledText,
    /** Both days belong to the leave. */
    startDate: day,
    endDate: day,
    /** Empty when none was given. */
    reason: textOrEmpty,
    status: wordOf(['ACTIVE', 'CANCELED']),
    setByUserId: fieldBy((value) => readCount(value) || null),
    createdAt: filledTextOrNull,
    updatedAt: filledTextOrNull,
  }),
);

export type LeavePlan = z.output<typeof leavePlans>[number];
