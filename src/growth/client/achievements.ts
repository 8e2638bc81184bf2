/*
 * Client of the achievements service: fetches badge books and the exam honour set-up, and sends
 * the writes that sync badges, draft an honour and finalize it. Answers that are used go through
 * `read`, which checks them against a contract schema and throws one message for the first
 * complaint that matters. An honour takes two steps: the id of the draft made by
 * `createExamHonourDraft` is what `finalizeExamHonour` takes.
 */
import * as z from 'zod/mini';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { DAILY_WORK } from '#core/request/daily-work.ts';
import { createDataClient } from '#core/request/data-client.ts';
import {
  type AchievementBook,
  achievementBook,
  type ExamHonourDraft,
  type ExamHonourDraftRequest,
  type ExamHonourSetup,
  examHonourDraft,
  examHonourSetup,
  type FinalizedExamHonour,
  finalizedExamHonour,
} from '../contract/achievements.ts';

const ACHIEVEMENTS = `${DAILY_WORK}/achievements`;
const request = createDataClient('勋章服务暂时不可用');

/**
 * `path` is put into the address as it stands, so callers encode the ids in it.
 */
const post = (path: string, body: unknown, headers?: HeadersInit) =>
  request(`${ACHIEVEMENTS}/${path}`, { method: 'POST', headers, body: JSON.stringify(body) });

/** The book of the class, or of one of its students. */
export async function fetchAchievementBook(
  classId: string,
  studentId?: string,
  signal?: AbortSignal,
): Promise<AchievementBook> {
  // Spreading undefined or an empty text adds nothing, so without a student the query has no
  // `studentId` at all.
  const query = new URLSearchParams({ classId, ...(studentId && { studentId }) });
  return read(achievementBook, await request(`${ACHIEVEMENTS}?${query}`, { signal }));
}

/** Confirms what has been reached by now. */
export async function syncAchievements(classId: string, studentId?: string): Promise<void> {
  await post('sync', { classId, ...(studentId && { studentId }) });
}

export async function fetchExamHonourSetup(classId: string, signal?: AbortSignal): Promise<ExamHonourSetup> {
  const query = new URLSearchParams({ classId });
  return read(examHonourSetup, await request(`${ACHIEVEMENTS}/exam-setup?${query}`, { signal }));
}

/** Freezes the scores of these exams, by which `finalizeExamHonour` decides. */
export async function createExamHonourDraft(
  draft: ExamHonourDraftRequest,
  idempotencyKey: string = randomUuidV4(),
): Promise<ExamHonourDraft> {
  // The default key is new for each call. Whoever repeats a failed draft must pass the first key
  // again, or the service can't tell the repeat from a second draft.
  return read(examHonourDraft, await post('assessments', draft, { 'Idempotency-Key': idempotencyKey }));
}

export async function finalizeExamHonour(
  draftId: string,
  idempotencyKey: string = randomUuidV4(),
): Promise<FinalizedExamHonour> {
  const path = `assessments/${encodeURIComponent(draftId)}/finalize`;
  return read(finalizedExamHonour, await post(path, {}, { 'Idempotency-Key': idempotencyKey }));
}

function read<Schema extends z.ZodMiniType>(schema: Schema, answer: unknown): z.infer<Schema> {
  // `complaintOf` is asked only where the schema itself gives no message.
  const result = z.safeParse(schema, answer, { error: complaintOf });
  if (result.success) return result.data;
  const { issues } = result.error;
  // A path shorter than 2 means the answer or one of its own fields. With `badges: [null]` and no
  // `asOf`, the issue at `badges.0` comes first, yet `asOf` is reported.
  const ofAnswerItself = issues.find(({ path }) => path.length < 2);
  throw new Error((ofAnswerItself ?? issues[0])?.message);
}

/** For what a schema has no words of its own. */
function complaintOf({ code, expected, input, path = [] }: z.core.$ZodRawIssue): string {
  const field = path.filter((step) => typeof step === 'string' && step !== 'badges').join('.');
  // A text field counts as missing even when it holds something else, such as the number 1. An
  // enum value is missing unless it is a text; a wrong text is invalid.
  const isMissing = expected === 'string' || (code === 'invalid_value' && typeof input !== 'string');
  return isMissing ? `勋章数据缺少 ${field}` : `勋章数据中的 ${field} 无效`;
}
