import * as z from 'zod/mini';
import { localDay, numberOr, textOrEmpty } from '#core/request/answer-fields.ts';
import { listOf, rowOf } from '#core/request/answer-rows.ts';

// Apart from the rest of the contract: the first screen needs no more than this.

export const exams = listOf(
  rowOf({
    id: z.string(),
    code: textOrEmpty,
    title: z.string(),
    /** As 2025-2026. */
    academicYear: textOrEmpty,
    /** 第一学期 or 第二学期. */
    termName: textOrEmpty,
    /** YYYY-MM-DD; empty when there is no usable date. */
    occurredOn: localDay,
    subjectCode: textOrEmpty,
    subjectName: textOrEmpty,
    fullScore: numberOr(0),
    /** READY, PUBLISHED or ARCHIVED. */
    status: textOrEmpty,
    /** Scores that the teacher can see, without those not entered yet. */
    scoreCount: numberOr(0),
    /** The classes that sat it, or are to sit it while it has no scores. */
    classGroupIds: z.catch(z.array(z.string()), []),
    /** Made by an import that nobody has confirmed: there are no scores at all. */
    isLeftByImport: z.optional(z.boolean()),
  }),
);

/** What is left to be entered. `canView` tells who may see no exam from who has none yet. */
export const waitingExams = z.object({ exams, hasExams: z.boolean(), canView: z.boolean() });

export type Exam = z.infer<typeof exams>[number];
