import * as z from 'zod/mini';
import { flag, numberOr, textOrEmpty } from '#core/request/answer-fields.ts';
import { listOf, rowOf } from '#core/request/answer-rows.ts';

/** How the rows were read from their source; kept with the batch. */
export interface ScoreImportMapping {
  source: 'file' | 'paste';
  sheet: string;
  subjectName: string;
  /** The header of each field's column. */
  columns: Record<string, string>;
  required: string[];
  nullPolicy: Record<string, string>;
  /** Rows that were left out for an error of their own. */
  skippedRowNumbers: number[];
}

export const newScoreImport = z.object({
  sourceFilename: z.string().check(z.maxLength(500)),
  /** A digest that two imports of the same sheet and subject share. */
  sourceFingerprint: z.string().check(z.regex(/^[0-9a-f]{64}$/)),
  mapping: z._default(z.record(z.string(), z.unknown()), {}),
});

/** One student's score on its way. Wide on purpose: a wrong value fails its own row, with its reason. */
const stagedScoreRow = z.object({
  rowNumber: z.int().check(z.minimum(1)),
  fullName: textOrEmpty,
  classGroupId: textOrEmpty,
  className: textOrEmpty,
  identifiers: z.catch(z.object({ schoolStudentNo: textOrEmpty }), { schoolStudentNo: '' }),
  scoreStatus: textOrEmpty,
  scores: z.catch(z.object({ raw: z.nullable(z.number()) }), { raw: null }),
  items: z.catch(z.array(z.unknown()), []),
});

export const stagedScoreRows = z.object({ rows: z.array(stagedScoreRow).check(z.minLength(1)) });

/**
 * What becomes of a row: a new score, one that was marked as not entered yet, nothing because the sheet has no score, or
 * nothing because of its errors.
 */
export const SCORE_IMPORT_ACTIONS = ['CREATE', 'UPDATE', 'SKIP', 'REFUSE'] as const;
export type ScoreImportAction = (typeof SCORE_IMPORT_ACTIONS)[number];

export const scoreImportPrecheck = z.object({
  total: numberOr(0),
  /** Scores that would be written. */
  ready: numberOr(0),
  /** Rows with errors. */
  conflicts: numberOr(0),
  /** Students who would be made. */
  create: numberOr(0),
  /** Scores that were marked as not entered yet. */
  update: numberOr(0),
});

export const scoreImportRowResults = z.catch(
  listOf(
    rowOf({
      rowNumber: numberOr(0),
      action: textOrEmpty,
      status: textOrEmpty,
      /** Codes of `describeScoreRowError`, or words. */
      errors: z.catch(
        z.pipe(
          z.array(z.unknown()),
          z.transform((errors) => errors.map(String)),
        ),
        [],
      ),
    }),
  ),
  [],
);

export const scoreImportCommit = z.object({
  applied: numberOr(0),
  createdStudents: numberOr(0),
  /** It was committed before: this time nothing was written. */
  alreadyCommitted: flag,
});

export type NewScoreImport = z.infer<typeof newScoreImport>;
export type StagedScoreRow = z.infer<typeof stagedScoreRow>;
export type ScoreImportPrecheck = z.infer<typeof scoreImportPrecheck>;
export type ScoreImportRowResult = z.infer<typeof scoreImportRowResults>[number];
export type ScoreImportCommit = z.infer<typeof scoreImportCommit>;
