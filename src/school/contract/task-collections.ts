/*
 * Holds the contract for task collections both ways: the two read functions parse what is
 * answered, and the input schemas after them describe what is sent. List and detail share one set
 * of summary fields, so a detail is a list row with more on it. A change to an existing collection
 * carries expectedVersion, the counterpart of the version that only the detail reports.
 */
import * as z from 'zod/mini';
import { numberOr, textOrEmpty, textOrNull } from '#core/request/answer-fields.ts';
import { listOrEmpty } from '#core/request/answer-rows.ts';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { reason } from './units.ts';

export const COLLECTION_KINDS = ['PROJECT', 'COMPETITION', 'ACTIVITY'] as const;
export type TaskCollectionKind = (typeof COLLECTION_KINDS)[number];

const COLLECTION_STATES = ['DRAFT', 'PENDING_REVIEW', 'ACTIVE', 'CLOSING', 'CLOSED', 'ARCHIVED'] as const;
export type TaskCollectionStatus = (typeof COLLECTION_STATES)[number];

const COLLECTION_PHASES = [
  'NOTICE',
  'REGISTRATION',
  'SUBMISSION',
  'RESULT',
  'CERTIFICATE',
  'SUPPLIES',
  'SUMMARY',
  'ARCHIVE',
] as const;
export type TaskCollectionPhase = (typeof COLLECTION_PHASES)[number];

/**
 * Plain fields rather than a schema, so that they can be spread into both the list row and the
 * detail. A missing count becomes 0, but an unknown kind, status or phase fails the parse.
 */
const summary = {
  id: z.string(),
  kind: z.enum(COLLECTION_KINDS),
  title: z.string(),
  status: z.enum(COLLECTION_STATES),
  phase: z.enum(COLLECTION_PHASES),
  participantCount: numberOr(0),
  recordCount: numberOr(0),
  updatedAt: textOrEmpty,
};
const taskCollection = z.object(summary);
/** A project, a competition or an activity of students. */
export type TaskCollection = z.output<typeof taskCollection>;

const named = { id: z.string(), title: z.string(), kind: textOrEmpty };
/**
 * The phase of a record is any text when read, while newRecord admits only the known phases.
 */
const record = z.object({ id: z.string(), phase: z.string(), recordedAt: textOrEmpty, content: z.string() });
const participant = z.object({
  id: z.string(),
  studentId: z.string(),
  fullName: z.string(),
  studentNo: textOrEmpty,
});

/**
 * Unlike the counts, version has no default: a made-up number would be sent back as
 * expectedVersion, so a detail without one fails.
 */
const taskCollectionDetail = z.object({
  ...summary,
  /** Sent back by every write. */
  version: z.int(),
  description: textOrNull,
  documentCount: numberOr(0),
  outcomeCount: numberOr(0),
  allowedActions: listOrEmpty(z.string()),
  records: listOrEmpty(record),
  documents: listOrEmpty(z.object(named)),
  outcomes: listOrEmpty(z.object({ ...named, status: textOrEmpty })),
  participants: listOrEmpty(participant),
});
export type TaskCollectionDetail = z.output<typeof taskCollectionDetail>;

/**
 * One bad row makes the whole list throw, unlike the normalizers in units.ts, which leave such a
 * row out.
 */
export const readTaskCollections = (answer: unknown): TaskCollection[] => z.array(taskCollection).parse(answer);
export const readTaskCollection = (answer: unknown): TaskCollectionDetail => taskCollectionDetail.parse(answer);

export const SHORTEST_COLLECTION_TITLE = 2;
export const LONGEST_COLLECTION_TITLE = 191;
export const LONGEST_CATEGORY = 100;
export const LONGEST_DESCRIPTION = 2000;
export const SHORTEST_RECORD = 2;

export const newTaskCollection = z.object({
  kind: z.enum(COLLECTION_KINDS),
  title: trimmedText(LONGEST_COLLECTION_TITLE, SHORTEST_COLLECTION_TITLE),
  category: z.nullable(trimmedText(LONGEST_CATEGORY)),
  description: z.nullable(trimmedText(LONGEST_DESCRIPTION)),
});
export type NewTaskCollection = z.output<typeof newTaskCollection>;

/**
 * Versions count from 1, so 0 and fractions are refused.
 */
const expectedVersion = z.int().check(z.minimum(1));
export const collectionTransition = z.object({
  expectedVersion,
  targetStatus: z.enum(COLLECTION_STATES),
  targetPhase: z.enum(COLLECTION_PHASES),
  reason,
});
/**
 * Callers name the target and the reason; expectedVersion has to be added before
 * collectionTransition accepts the value.
 */
export type CollectionTransition = Omit<z.output<typeof collectionTransition>, 'expectedVersion'>;

export const newParticipant = z.object({ expectedVersion, studentId: trimmedText(200), role: z.literal('MEMBER') });
export const newRecord = z.object({
  expectedVersion,
  phase: z.enum(COLLECTION_PHASES),
  content: trimmedText(LONGEST_DESCRIPTION, SHORTEST_RECORD),
});
/**
 * Takes over the upper limit of 191 from a collection's title, but not its minimum of 2.
 */
const title = trimmedText(LONGEST_COLLECTION_TITLE);
export const newDocument = z.object({ expectedVersion, title, kind: z.literal('DOCUMENT') });
export const newOutcome = z.object({ expectedVersion, title, kind: z.literal('OUTCOME') });
