/*
 * Loads and saves the behavior statistics of a class as one document with a version. Both ways end
 * in `readStats`, which checks the answer and fills in the parts it lacks. The version that comes
 * with a state belongs to it: it goes back as `expectedVersion` with the next save.
 */
import * as z from 'zod/mini';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { DAILY_WORK } from '#core/request/daily-work.ts';
import { createDataClient } from '#core/request/data-client.ts';
import { readAnswer } from '#core/request/read-answer.ts';
import { type BehaviorStatsResult, type BehaviorStatsState, noBehaviorStats } from '../contract/behavior-stats.ts';
import { behaviorCountMap } from '../model/behavior-counts.ts';

const request = createDataClient('行为统计云同步暂时不可用');
const pathOf = (classId: string) => `${DAILY_WORK}/classes/${encodeURIComponent(classId)}/behavior-stats`;

/**
 * `looseObject` lets `events`, `rules` and `followups` through unchecked; a plain object would
 * drop them, and the next save would then lose them.
 */
const stored = z.object({
  state: z.looseObject({ records: behaviorCountMap, revoked: behaviorCountMap, custom: z.array(z.unknown()) }),
  version: z.int(),
});

/** Other clients of the service write the document too: what they add stays in it, what they leave out is empty. */
function readStats(answer: unknown): BehaviorStatsResult {
  const { state, version } = readAnswer(stored, answer, '行为统计数据格式无效。');
  // The defaults come first so that stored parts replace them. An answer without `events` gets an
  // empty list, one with three events keeps the three.
  return { state: { ...noBehaviorStats, ...state } as BehaviorStatsState, version };
}

export async function loadBehaviorStats(classId: string, signal?: AbortSignal): Promise<BehaviorStatsResult> {
  // A guest gets the empty state without any request; version 0 stands for a class that has never
  // saved.
  if (isGuestPreview()) return { state: noBehaviorStats, version: 0 };
  return readStats(await request(pathOf(classId), { signal }));
}

/** Saves everything anew. Refused with 409 when somebody else has saved since `expectedVersion`. */
export async function saveBehaviorStats(
  classId: string,
  state: BehaviorStatsState,
  expectedVersion: number,
  idempotencyKey: string,
): Promise<BehaviorStatsResult> {
  const headers = { 'Idempotency-Key': idempotencyKey };
  const body = JSON.stringify({ state, expectedVersion });
  return readStats(await request(pathOf(classId), { method: 'PUT', headers, body }));
}
