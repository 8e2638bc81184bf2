import { compareNames } from '#core/name-order.ts';
import type { ExamScore } from '../../contract/scores.ts';
import { PASS_RATE } from './exam-statistics.ts';
import { isScored, roundTo, type ScoredRow, type StudentOfRow, studentKey, studentOf } from './score-rows.ts';

/** The place of each student by key. Equal scores share one, and the next counts on: 1, 2, 2, 4. */
export function rankByScore(rows: readonly ExamScore[]): Map<string, number> {
  const ranks = new Map<string, number>();
  let rank = 0;
  rows
    .filter(isScored)
    .sort((a, b) => b.rawScore - a.rawScore)
    .forEach((row, index, sorted) => {
      if (row.rawScore !== sorted[index - 1]?.rawScore) rank = index + 1;
      if (studentKey(row)) ranks.set(studentKey(row), rank);
    });
  return ranks;
}

/** Students with a score in both exams, in the order of the current one. */
function matchScored(current: readonly ExamScore[], previous: readonly ExamScore[]) {
  const before = new Map(previous.map((row) => [studentKey(row), row]));
  return current.flatMap((row): { now: ScoredRow; then: ScoredRow }[] => {
    const then = studentKey(row) ? before.get(studentKey(row)) : undefined;
    return isScored(row) && then && isScored(then) ? [{ now: row, then }] : [];
  });
}

export interface ScoreProgressRow extends StudentOfRow {
  previousScore: number;
  currentScore: number;
  previousRank: number;
  currentRank: number;
  /** Positive: moved up. */
  rankChange: number;
  scoreChange: number;
  /** Of the share of the full score, in percentage points. */
  rateChange: number | null;
}

export function computeScoreProgress(
  current: readonly ExamScore[],
  previous: readonly ExamScore[],
  currentFull?: number,
  previousFull?: number,
): ScoreProgressRow[] {
  const ranksNow = rankByScore(current);
  const ranksThen = rankByScore(previous);
  return matchScored(current, previous)
    .map(({ now, then }) => {
      const currentRank = ranksNow.get(studentKey(now)) as number;
      const previousRank = ranksThen.get(studentKey(then)) as number;
      const hasRates = currentFull && previousFull && currentFull > 0 && previousFull > 0;
      return {
        ...studentOf(now),
        previousScore: then.rawScore,
        currentScore: now.rawScore,
        previousRank,
        currentRank,
        rankChange: previousRank - currentRank,
        scoreChange: roundTo(now.rawScore - then.rawScore),
        rateChange: hasRates ? roundTo((now.rawScore / currentFull - then.rawScore / previousFull) * 100) : null,
      };
    })
    .sort((a, b) => b.rankChange - a.rankChange || b.scoreChange - a.scoreChange);
}

export const SCORE_BANDS = ['0–59%', '60–69%', '70–79%', '80–89%', '90–100%'] as const;
export type ScoreBand = (typeof SCORE_BANDS)[number];

function scoreBandOf(score: number, fullScore: number): ScoreBand | null {
  if (!Number.isFinite(score) || !Number.isFinite(fullScore) || fullScore <= 0) return null;
  const ratio = score / fullScore;
  const above = [0.6, 0.7, 0.8, 0.9].filter((border) => ratio >= border).length;
  return SCORE_BANDS[above] ?? null;
}

export interface BandFlow {
  sourceBand: ScoreBand;
  targetBand: ScoreBand;
  count: number;
  students: StudentOfRow[];
}

export const flowKey = ({ sourceBand, targetBand }: Pick<BandFlow, 'sourceBand' | 'targetBand'>) =>
  `${sourceBand}|${targetBand}`;

/** Who went from which band into which, each exam against its own full score. */
export function computeBandFlows(
  current: readonly ExamScore[],
  previous: readonly ExamScore[],
  currentFull: number,
  previousFull: number,
): BandFlow[] {
  const flows = new Map<string, BandFlow>();
  for (const { now, then } of matchScored(current, previous)) {
    const sourceBand = scoreBandOf(then.rawScore, previousFull);
    const targetBand = scoreBandOf(now.rawScore, currentFull);
    if (!sourceBand || !targetBand) continue;
    const key = flowKey({ sourceBand, targetBand });
    const flow = flows.get(key) ?? { sourceBand, targetBand, count: 0, students: [] };
    flow.students.push(studentOf(now));
    flow.count += 1;
    flows.set(key, flow);
  }
  const place = ({ sourceBand, targetBand }: BandFlow) =>
    SCORE_BANDS.indexOf(sourceBand) * SCORE_BANDS.length + SCORE_BANDS.indexOf(targetBand);
  return [...flows.values()].sort((a, b) => place(a) - place(b));
}

export interface AttentionItem extends StudentOfRow {
  severity: 'high' | 'medium';
  reason: string;
  scoreChange: number | null;
  rankChange: number | null;
}

const SMALLEST_DROP = 5;
const DROP_SHARE = 0.08;
const RATE_DROP = 8;
const BIG_RATE_DROP = 12;
const RANK_DROP = 5;
const BIG_RANK_DROP = 10;

/** Who needs the teacher: fell back clearly, failed, was absent, or has no score yet. The most urgent first. */
export function computeAttentionList(
  current: readonly ExamScore[],
  previous: readonly ExamScore[] | null,
  currentFull: number,
  previousFull = currentFull,
): AttentionItem[] {
  const progress = new Map(
    previous
      ? computeScoreProgress(current, previous, currentFull, previousFull).map((row) => [studentKey(row), row])
      : [],
  );
  const comparesRates = previousFull !== currentFull;
  const smallestDrop = Math.max(SMALLEST_DROP, DROP_SHARE * currentFull);

  function judge(row: ExamScore): Omit<AttentionItem, keyof StudentOfRow> | null {
    if (row.scoreStatus === 'EXEMPT') return null;
    const unchanged = { scoreChange: null, rankChange: null };
    if (row.scoreStatus === 'ABSENT') return { severity: 'high', reason: '本次缺考', ...unchanged };
    if (row.scoreStatus === 'MISSING' || row.rawScore === null) {
      return { severity: 'medium', reason: '成绩未录入', ...unchanged };
    }
    const hasFailed = currentFull > 0 && row.rawScore < PASS_RATE * currentFull;
    const change = progress.get(studentKey(row));
    if (!change) return hasFailed ? { severity: 'medium', reason: '低于及格线', ...unchanged } : null;

    const { scoreChange, rankChange } = change;
    const rateChange = change.rateChange ?? 0;
    const reasons: string[] = [];
    if (comparesRates && rateChange <= -RATE_DROP) reasons.push(`得分率下降 ${-rateChange} 个百分点`);
    if (!comparesRates && scoreChange <= -smallestDrop) reasons.push(`分数下降 ${-scoreChange} 分`);
    if (rankChange <= -RANK_DROP) reasons.push(`名次下降 ${-rankChange} 名`);
    if (reasons.length === 0 && hasFailed) reasons.push('低于及格线');
    if (reasons.length === 0) return null;
    const isBigDrop = comparesRates ? rateChange <= -BIG_RATE_DROP : scoreChange <= -1.5 * smallestDrop;
    const severity = isBigDrop || rankChange <= -BIG_RANK_DROP ? 'high' : 'medium';
    return { severity, reason: reasons.join(' · '), scoreChange, rankChange };
  }

  return current
    .flatMap((row): AttentionItem[] => {
      const verdict = studentKey(row) ? judge(row) : null;
      return verdict ? [{ ...studentOf(row), studentId: studentKey(row), ...verdict }] : [];
    })
    .sort(
      (a, b) =>
        Number(b.severity === 'high') - Number(a.severity === 'high') ||
        (a.scoreChange ?? 0) - (b.scoreChange ?? 0) ||
        compareNames(a.fullName, b.fullName),
    );
}
