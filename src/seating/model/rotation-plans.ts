import type { CustomSeatRule, RotationPlan, TemporaryLock } from '#shell/preferences/model/seating-rules.ts';
import { isValidCalendarDate } from '#shell/preferences/model/seating-rules.ts';
import { advanceCustomRuleExpiry, advanceTemporaryLockExpiry } from './custom-rules.ts';
import { rebuildSeatingInput } from './solver-input.ts';
import {
  MOST_HISTORY_ENTRIES,
  type SeatAssignment,
  type SeatingHistoryEntry,
  type SeatingResult,
  type SeatingSolverInput,
} from './solver-records.ts';

// New seats every week or two, planned ahead. A round is a date with a seed. It counts only once it is saved.

export const MAX_ROTATION_PLANS = 5;
export const MAX_ROTATION_ROUNDS = 10;
export const LONGEST_ROTATION_INTERVAL = 365;
export const LONGEST_PLAN_NAME = 40;
const LARGEST_SEARCH_BUDGET = 100_000;
const DAY = 24 * 60 * 60 * 1000;

export type RotationRound = RotationPlan['rounds'][number];

interface NewRotationPlan {
  id: string;
  name: string;
  /** YYYY-MM-DD */
  firstDate: string;
  roundCount: number;
  intervalDays: number;
  searchBudget: number;
  nextSeed: (previous?: number) => number;
  createdAt?: string;
}

const isWholeWithin = (value: number, most: number) => Number.isInteger(value) && value >= 1 && value <= most;

/** Throws what is to be corrected, in words for the teacher. */
export function buildRotationPlan({
  id,
  firstDate,
  roundCount,
  intervalDays,
  searchBudget,
  nextSeed,
  createdAt = new Date().toISOString(),
  ...given
}: NewRotationPlan): RotationPlan {
  const name = given.name.trim().slice(0, LONGEST_PLAN_NAME);
  if (!name) throw new Error('请填写轮换计划名称。');
  if (!isValidCalendarDate(firstDate)) throw new Error('请选择有效的首轮日期。');
  if (!isWholeWithin(roundCount, MAX_ROTATION_ROUNDS)) throw new Error('轮换计划应包含 1 至 10 轮。');
  if (!isWholeWithin(intervalDays, LONGEST_ROTATION_INTERVAL)) throw new Error('轮换间隔应在 1 至 365 天之间。');
  if (!isWholeWithin(searchBudget, LARGEST_SEARCH_BUDGET)) throw new Error('求解预算超出当前支持范围。');
  const rounds: RotationRound[] = [];
  for (let index = 0; index < roundCount; index += 1) {
    rounds.push({
      id: `${id}:round:${index + 1}`,
      scheduledFor: new Date(Date.parse(firstDate) + index * intervalDays * DAY).toISOString().slice(0, 10),
      seed: nextSeed(rounds.at(-1)?.seed) >>> 0,
      searchBudget,
    });
  }
  return { id, name, createdAt, rounds };
}

/** Below 2³¹, as the account demands, and never twice in a row. */
export function nextRoundSeed(fresh: number, previous?: number): number {
  const seed = fresh & 0x7fffffff;
  return seed === previous ? (seed + 1) & 0x7fffffff : seed;
}

const byNumber = new Intl.Collator('en', { numeric: true });

/** As they are applied. Rounds of one day go by their number. */
export const roundsInOrder = ({ rounds }: Pick<RotationPlan, 'rounds'>): RotationRound[] =>
  [...rounds].sort((a, b) => byNumber.compare(a.scheduledFor, b.scheduledFor) || byNumber.compare(a.id, b.id));

/** All earlier ones must be saved before this one can be. */
export function isNextToSave(plan: RotationPlan, roundId: string): boolean {
  return roundsInOrder(plan).find(({ completedSnapshotId }) => !completedSnapshotId)?.id === roundId;
}

/** The plan with a round on another day. Completed rounds stay, and none passes another. */
export function rescheduleRound(plan: RotationPlan, roundId: string, scheduledFor: string): RotationPlan {
  const index = plan.rounds.findIndex(({ id }) => id === roundId);
  const round = plan.rounds[index];
  if (!round || round.completedSnapshotId || !isValidCalendarDate(scheduledFor)) return plan;
  const [before, after] = [plan.rounds[index - 1], plan.rounds[index + 1]];
  if ((before && before.scheduledFor > scheduledFor) || (after && after.scheduledFor < scheduledFor)) return plan;
  return { ...plan, rounds: plan.rounds.map((old) => (old === round ? { ...round, scheduledFor } : old)) };
}

/** Once the round is saved. */
export const completeRound = (plan: RotationPlan, roundId: string, completedSnapshotId: string): RotationPlan => ({
  ...plan,
  rounds: plan.rounds.map((round) => (round.id === roundId ? { ...round, completedSnapshotId } : round)),
});

export function rotationRoundStatusLabel(date: string, today: string, isNext: boolean, isApplied: boolean): string {
  if (isApplied) return '已应用';
  if (date < today) return '已过计划日期 · 待执行';
  if (date === today) return '今天到期';
  return isNext ? '下一轮' : '计划中';
}

const roundDate = new Intl.DateTimeFormat('zh-CN', {
  year: 'numeric',
  month: 'long',
  day: 'numeric',
  weekday: 'short',
});

/** 2025年10月8日周三 */
export const formatRoundDate = (date: string): string => roundDate.format(noonOf(date));

const noonOf = (date: string) => new Date(`${date}T12:00:00`);

// A preview works out every open round up to the one asked for, as if each had been saved. All of it is a copy.

export interface RotationForecast {
  customRules: readonly CustomSeatRule[];
  temporaryLocks: readonly TemporaryLock[];
  previousHistory: readonly SeatingHistoryEntry[];
  previousAssignments: readonly SeatAssignment[];
}

/** What the solver is given for a round. Rules are judged at noon of its day. */
export const inputForRound = (
  baseInput: SeatingSolverInput,
  { scheduledFor, seed, searchBudget }: RotationRound,
  forecast: RotationForecast,
): SeatingSolverInput =>
  rebuildSeatingInput(baseInput, { ...forecast, ruleDate: noonOf(scheduledFor), seed, searchBudget });

/** What a round leaves behind for the next one. */
export function forecastAfterRound(
  { customRules, temporaryLocks, previousHistory }: RotationForecast,
  planId: string,
  { id, scheduledFor }: RotationRound,
  { layout, request }: SeatingSolverInput,
  { assignments }: SeatingResult,
): RotationForecast {
  const snapshotId = `rotation-preview:${planId}:${id}`;
  const appliedIds = new Set(request.constraints.map((constraint) => constraint.id));
  const round = { id: snapshotId, createdAt: noonOf(scheduledFor).toISOString(), layout, assignments };
  return {
    customRules: advanceCustomRuleExpiry(customRules, snapshotId, appliedIds),
    temporaryLocks: advanceTemporaryLockExpiry(temporaryLocks, snapshotId, appliedIds),
    previousHistory: [round, ...previousHistory].slice(0, MOST_HISTORY_ENTRIES),
    previousAssignments: assignments,
  };
}
