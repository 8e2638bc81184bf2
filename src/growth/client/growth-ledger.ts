/*
 * Writes growth evaluations, reverses them, and reads what follows from them: a student's
 * transactions, the balances of a class and a summary for one student. Reads go through
 * `readDailyWork` with a schema from the contract. Both balance lists share `readBalances`, so
 * names are told apart in the same way in each.
 */
import * as z from 'zod/mini';
import { dailyWorkWrite, ofClass, readDailyWork } from '#core/request/daily-work.ts';
import type { ContextScope } from '#core/request/transport.ts';
import { tellApart } from '#roster/model/student-names.ts';
import {
  evaluationTotals,
  type GrowthBalance,
  type GrowthBalancePeriod,
  type GrowthEvaluationBatch,
  growthBalances,
  growthEvaluationSummary,
  growthTransactions,
} from '../contract/growth-ledger.ts';

/** How many entries were written, and what they moved in all. */
export async function recordGrowthEvaluations(
  batch: GrowthEvaluationBatch,
  idempotencyKey?: string,
  scope?: ContextScope,
  signal?: AbortSignal,
) {
  const answer = await dailyWorkWrite('POST', 'growth-evaluations:batch', batch, idempotencyKey, scope, signal);
  // Throws when the totals don't have the expected form, although the batch has been accepted by
  // then. A caller that tries again should use the same key, lest the entries be written twice.
  return z.parse(evaluationTotals, answer);
}

export async function reverseGrowthEvaluation(evaluationId: string, expectedVersion: number, reason: string) {
  const path = `growth-evaluations/${encodeURIComponent(evaluationId)}/reverse`;
  // `expectedVersion` is the version of the evaluation as last read, and the path names the
  // evaluation itself, not a student.
  await dailyWorkWrite('POST', path, { expectedVersion, reason });
}

/** The newest hundred, newest first. */
export function listGrowthTransactions(classId: string, studentId: string, signal?: AbortSignal) {
  const path = `students/${encodeURIComponent(studentId)}/growth-transactions`;
  // The student stands in the path and the class in the query, so each is encoded by itself.
  return readDailyWork(growthTransactions, `${path}?classId=${encodeURIComponent(classId)}&limit=100`, { signal });
}

/**
 * Takes a path that is ready for use, including any query.
 */
const readBalances = async (path: string, signal?: AbortSignal): Promise<GrowthBalance[]> =>
  tellApart(await readDailyWork(growthBalances, path, { signal }), 'LAST_DIGITS');

export const listGrowthBalances = (classId: string, signal?: AbortSignal) =>
  readBalances(ofClass(classId, 'growth-balances'), signal);

/** What was gained and lost within the period alone. */
export const listGrowthBalancesForPeriod = (classId: string, period: GrowthBalancePeriod, signal?: AbortSignal) =>
  readBalances(ofClass(classId, `growth-balances?period=${period}`), signal);

/**
 * `sinceDays` stands before `signal`: to pass a signal and keep the 90 days, give undefined for
 * it.
 */
export function fetchGrowthEvaluationSummary(classId: string, studentId: string, sinceDays = 90, signal?: AbortSignal) {
  const query = `classId=${encodeURIComponent(classId)}&studentId=${encodeURIComponent(studentId)}&sinceDays=${sinceDays}`;
  return readDailyWork(growthEvaluationSummary, `growth-evaluation-summary?${query}`, { signal });
}
