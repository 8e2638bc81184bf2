import * as z from 'zod/mini';
import { isRecord } from '#core/is-record.ts';
import { flag, localDay, numberOr, numberOrNull, textOrEmpty, textOrNull } from '#core/request/answer-fields.ts';
import { listOf, listOrEmpty, rowOf } from '#core/request/answer-rows.ts';
import { trimmedText } from '#core/request/trimmed-text.ts';

/** 正常, 缺考, 免考, 未录入. */
export const SCORE_STATUSES = ['PRESENT', 'ABSENT', 'EXEMPT', 'MISSING'] as const;
export const scoreStatus = z.enum(SCORE_STATUSES);
export type ScoreStatus = z.infer<typeof scoreStatus>;

const fourScores = {
  rawScore: numberOrNull,
  objectiveScore: numberOrNull,
  subjectiveScore: numberOrNull,
  standardScore: numberOrNull,
};

/** One student in one exam. */
export const examScores = listOf(
  rowOf({
    /** null: nothing is on record yet. */
    id: z.nullable(z.string()),
    studentId: z.string(),
    studentNo: textOrEmpty,
    fullName: z.string(),
    gender: textOrEmpty,
    classGroupId: textOrEmpty,
    className: textOrEmpty,
    /** A `ScoreStatus`. */
    scoreStatus: textOrEmpty,
    ...fourScores,
    /** Has no score, and joined the class when the exam was long over. */
    cameLater: flag,
    canEnter: flag,
    canCorrect: flag,
  }),
);

/** The exams of one student. */
export const scoreHistory = listOf(
  rowOf({
    scoreId: textOrEmpty,
    scoreVersion: numberOr(1),
    examId: textOrEmpty,
    examTitle: textOrEmpty,
    academicYear: textOrEmpty,
    termName: textOrEmpty,
    /** The same for every exam of a subject. */
    subjectId: textOrEmpty,
    subjectName: textOrEmpty,
    classGroupId: textOrEmpty,
    className: textOrEmpty,
    scoreStatus: textOrEmpty,
    occurredOn: localDay,
    fullScore: numberOr(0),
    ...fourScores,
  }),
);

const record = <Shape extends z.core.$ZodLooseShape>(shape: Shape) =>
  z.pipe(
    z.pipe(
      z.optional(z.unknown()),
      z.transform((value) => (isRecord(value) ? value : {})),
    ),
    z.object(shape),
  );

const itemScore = z.object({
  code: z.string(),
  sequence: z.number(),
  itemType: textOrEmpty,
  fullScore: z.number(),
  selectedOption: textOrNull,
  score: numberOrNull,
});

/** One score as it is corrected. */
export const scoreDetail = z.pipe(
  z.object({
    id: z.string(),
    /** To be sent back with a change. */
    version: numberOr(1),
    status: z.catch(z.string(), 'PRESENT'),
    scores: record({ raw: numberOrNull }),
    student: record({ id: textOrEmpty, fullName: textOrEmpty, studentNo: textOrEmpty }),
    class: record({ id: textOrEmpty }),
    exam: record({ id: textOrEmpty, title: textOrEmpty, fullScore: numberOr(0) }),
    items: listOrEmpty(itemScore),
  }),
  z.transform(({ scores, class: group, ...detail }) => ({
    ...detail,
    rawScore: scores.raw,
    classGroupId: group.id,
  })),
);

export const scoreRevisions = z.catch(
  listOf(
    rowOf({
      id: z.string(),
      versionBefore: numberOr(0),
      versionAfter: numberOr(0),
      reason: textOrEmpty,
      createdAt: textOrEmpty,
    }),
  ),
  [],
);

const points = z.nullable(z.number());

export const LONGEST_REASON = 500;

const writtenScore = {
  status: scoreStatus,
  /** `raw` for a student who was present; the others are not kept yet. */
  scores: z.object({ raw: points, objective: z.null(), subjective: z.null(), standard: z.null() }),
  items: z.array(z.object({ code: z.string(), selectedOption: z.nullable(z.string()), score: points })),
  reason: trimmedText(LONGEST_REASON, 0),
};

export const scoreRevision = z.object({ expectedVersion: z.int().check(z.minimum(1)), ...writtenScore });
/** The first record of a student in an exam. */
export const scoreEntry = z.object({
  studentId: z.uuid(),
  classGroupId: z.uuid(),
  expectedVersion: z.literal(0),
  ...writtenScore,
});

export type ExamScore = z.infer<typeof examScores>[number];
export type ScoreHistoryRow = z.infer<typeof scoreHistory>[number];
export type ExamItemScore = z.infer<typeof itemScore>;
export type ScoreDetail = z.infer<typeof scoreDetail>;
export type ScoreRevision = z.infer<typeof scoreRevisions>[number];
export type ScoreRevisionInput = z.infer<typeof scoreRevision>;
export type ScoreEntryInput = z.infer<typeof scoreEntry>;
