import * as z from 'zod/mini';
import { flag, textOrEmpty } from '#core/request/answer-fields.ts';
import { listOf, rowOf } from '#core/request/answer-rows.ts';
import { trimmedText } from '#core/request/trimmed-text.ts';

export type { Exam } from './exam-lists.ts';

// Exams as they travel: lists in snake case, everything else in camel case.

/** What the teacher may do with grades in the account in use. */
export const gradesCapabilities = listOf(
  rowOf({
    organizationId: z.string(),
    organizationName: z.string(),
    canView: flag,
    canImport: flag,
    canCorrect: flag,
  }),
);

/** What an exam is scored by. */
export const examItems = listOf(
  rowOf({ code: z.string(), sequence: z.number(), itemType: textOrEmpty, fullScore: z.number() }),
);

/** Codes of exams that a score import has made begin so. */
export const IMPORTED_EXAM = 'IMP-';

/** The single item of an exam that is scored as a whole. */
export const TOTAL_ITEM = 'TOTAL';

export const LONGEST_EXAM_TEXT = 191;
const examText = trimmedText(LONGEST_EXAM_TEXT, 0);

/** Whether the texts say anything sensible is judged by the service, in words. */
export const newExam = z.object({
  code: examText,
  title: examText,
  academicYear: examText,
  termName: examText,
  occurredOn: examText,
  subjectCode: examText,
  subjectName: examText,
  fullScore: z.number(),
  /** Left out: the exam is scored as a whole. */
  items: z.optional(
    z.array(z.object({ code: examText, sequence: z.int(), itemType: examText, fullScore: z.number() })),
  ),
  /** One of its classes: a teacher who was invited to a class elsewhere makes the exam there. */
  classGroupId: z.optional(z.string()),
});

export const madeRecord = z.object({ id: z.string().check(z.minLength(1)) });

export const examPublication = z.object({ id: z.string(), status: z.enum(['PUBLISHED', 'READY']) });

export type NewExam = z.infer<typeof newExam>;
export type ExamInput = Omit<NewExam, 'items'>;
