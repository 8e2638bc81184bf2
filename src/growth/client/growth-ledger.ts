import { isRecord } from '#core/is-record.ts';
import { dailyWorkRequest, dailyWorkWrite, numberOr, readRows } from '#core/request/daily-work.ts';
import { textOf, textOrNull } from '#core/request/text-of.ts';
import type { ContextScope } from '#core/request/transport.ts';
import { tellApart } from '#roster/model/student-names.ts';
import type { GrowthBalancePeriod, GrowthEvaluationBatch } from '../contract/growth-ledger.ts';
import type { EvaluationTone } from '../model/evaluation-tags.ts';
import { readTone } from './growth-rules.ts';

/** One entry of a student's ledger. It never changes: a reversal is a further entry that names it. */
export interface GrowthTransaction {
  evaluationId: string;
  batchId: string;
  ruleId: string | null;
  ruleName: string;
  type: string;
  targetMode: 'INDIVIDUAL' | 'GROUP';
  growthValueDelta: number;
  beanDelta: number;
  reason: string;
  occurredAt: string;
  reversalOfId: string | null;
  version: number;
}

export interface GrowthBalance {
  studentId: string;
  studentNo: string;
  fullName: string;
  /** For the face that is drawn. */
  gender: string | null;
  growthValueBalance: number;
  /** In 星粒. */
  beanBalance: number;
  lastOccurredAt: string | null;
}

/** How often a rule was used, for one student and for the whole class. */
export interface GrowthEvaluationSummary {
  ruleId: string;
  ruleName: string;
  category: string;
  tone: EvaluationTone;
  summaryTerm: string | null;
  icon: string | null;
  growthValueDelta: number;
  beanDelta: number;
  studentCount: number;
  classCount: number;
}

/** How many entries were written, and what they moved in all. */
export async function recordGrowthEvaluations(
  batch: GrowthEvaluationBatch,
  idempotencyKey?: string,
  scope?: ContextScope,
  signal?: AbortSignal,
) {
  const result = await dailyWorkWrite('POST', 'growth-evaluations:batch', batch, idempotencyKey, scope, signal);
  const totals = isRecord(result) ? result : {};
  return {
    count: numberOr(totals.count, 0),
    growthValueDelta: numberOr(totals.growthValueDelta, 0),
    beanDelta: numberOr(totals.beanDelta, 0),
  };
}

export async function reverseGrowthEvaluation(evaluationId: string, expectedVersion: number, reason: string) {
  const path = `growth-evaluations/${encodeURIComponent(evaluationId)}/reverse`;
  await dailyWorkWrite('POST', path, { expectedVersion, reason });
}

/** The newest hundred, newest first. */
export async function listGrowthTransactions(
  classId: string,
  studentId: string,
  signal?: AbortSignal,
): Promise<GrowthTransaction[]> {
  const path = `students/${encodeURIComponent(studentId)}/growth-transactions`;
  const rows = await dailyWorkRequest(`${path}?classId=${encodeURIComponent(classId)}&limit=100`, { signal });
  return readRows(rows, (row) => {
    if (typeof row.evaluation_id !== 'string') return null;
    return {
      evaluationId: row.evaluation_id,
      batchId: textOf(row.batch_id),
      ruleId: textOrNull(row.rule_id),
      ruleName: textOrNull(row.rule_name) ?? '已停用规则',
      type: textOrNull(row.type) ?? 'EVALUATION',
      targetMode: row.target_mode === 'GROUP' ? 'GROUP' : 'INDIVIDUAL',
      growthValueDelta: numberOr(row.growth_value_delta, 0),
      beanDelta: numberOr(row.bean_delta, 0),
      reason: textOf(row.reason),
      occurredAt: textOf(row.occurred_at),
      reversalOfId: textOrNull(row.reversal_of_id),
      version: numberOr(row.version, 1),
    };
  });
}

const balancesOf = (classId: string) => `classes/${encodeURIComponent(classId)}/growth-balances`;

async function readBalances(path: string, signal?: AbortSignal): Promise<GrowthBalance[]> {
  const balances = readRows(await dailyWorkRequest(path, { signal }), (row) => {
    const { student_id: studentId, full_name: fullName } = row;
    if (typeof studentId !== 'string' || typeof fullName !== 'string') return null;
    return {
      studentId,
      studentNo: textOf(row.student_no),
      fullName,
      gender: textOrNull(row.gender),
      growthValueBalance: numberOr(row.growth_value_balance, 0),
      beanBalance: numberOr(row.bean_balance, 0),
      lastOccurredAt: textOrNull(row.last_occurred_at),
    };
  });
  return tellApart(balances, 'LAST_DIGITS');
}

export const listGrowthBalances = (classId: string, signal?: AbortSignal) => readBalances(balancesOf(classId), signal);

/** What was gained and lost within the period alone. */
export const listGrowthBalancesForPeriod = (classId: string, period: GrowthBalancePeriod, signal?: AbortSignal) =>
  readBalances(`${balancesOf(classId)}?period=${period}`, signal);

export async function fetchGrowthEvaluationSummary(
  classId: string,
  studentId: string,
  sinceDays = 90,
  signal?: AbortSignal,
): Promise<GrowthEvaluationSummary[]> {
  const query = `classId=${encodeURIComponent(classId)}&studentId=${encodeURIComponent(studentId)}&sinceDays=${sinceDays}`;
  return readRows(await dailyWorkRequest(`growth-evaluation-summary?${query}`, { signal }), (row) => {
    const { rule_id: ruleId, rule_name: ruleName } = row;
    if (typeof ruleId !== 'string' || typeof ruleName !== 'string') return null;
    return {
      ruleId,
      ruleName,
      category: textOrNull(row.category) ?? '德',
      tone: readTone(row.tone),
      summaryTerm: textOrNull(row.summary_term),
      icon: textOrNull(row.icon),
      growthValueDelta: numberOr(row.growth_value_delta, 0),
      beanDelta: numberOr(row.bean_delta, 0),
      studentCount: numberOr(row.student_count, 0),
      classCount: numberOr(row.class_count, 0),
    };
  });
}
