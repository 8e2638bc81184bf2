import { TOTAL_ITEM } from '../../../contract/exams.ts';
import {
  type ExamItemScore,
  type ScoreDetail,
  type ScoreRevisionInput,
  type ScoreStatus,
  scoreStatus,
} from '../../../contract/scores.ts';
import { itemsProblem, reasonProblem } from '../../../model/score-check.ts';
import { roundTo } from '../../../model/statistics/score-rows.ts';

/** A score as it is being typed. */
export interface ScoreDraft {
  status: ScoreStatus;
  total: string;
  /** By the item's code. */
  items: Readonly<Record<string, string>>;
  reason: string;
}

export type DraftItem = Pick<ExamItemScore, 'code' | 'fullScore' | 'selectedOption'>;

const textOf = (score: number | null) => (score === null ? '' : String(score));

/** null for an empty field, NaN for what is no number. */
const scoreOf = (text = '') => (text.trim() ? Number(text.normalize('NFKC')) : null);

export const EMPTY_DRAFT: ScoreDraft = { status: 'MISSING', total: '', items: {}, reason: '' };

export const draftOf = ({ status, rawScore, items }: ScoreDetail): ScoreDraft => ({
  status: scoreStatus.safeParse(status).data ?? 'PRESENT',
  total: textOf(rawScore),
  items: Object.fromEntries(items.map(({ code, score }) => [code, textOf(score)])),
  reason: '',
});

/** Whether closing would lose something. */
export const hasChanged = (draft: ScoreDraft, { status, ...from }: Omit<ScoreDraft, 'status'> & { status: string }) =>
  draft.reason.trim() !== '' ||
  draft.total.trim() !== from.total ||
  draft.status !== status ||
  Object.entries(draft.items).some(([code, text]) => text.trim() !== (from.items[code] ?? ''));

/** Then the total is all there is to type. */
export const isScoredAsWhole = (items: readonly DraftItem[]) => items.length === 1 && items[0]?.code === TOTAL_ITEM;

const itemScores = (draft: ScoreDraft, items: readonly DraftItem[]) =>
  items.map((item) => ({
    ...item,
    score: scoreOf(isScoredAsWhole(items) ? draft.total : draft.items[item.code]),
  }));

/** What the items add up to, and how far the total is from it. */
export function sumOfItems(draft: ScoreDraft, items: readonly DraftItem[]) {
  const sum = roundTo(itemScores(draft, items).reduce((points, { score }) => points + (score || 0), 0));
  const total = scoreOf(draft.total);
  return { sum, difference: total === null || Number.isNaN(total) ? null : roundTo(total - sum) };
}

/** The first thing that is wrong, in words. `totalProblem` judges the total of a student who was present. */
export function draftProblem(
  draft: ScoreDraft,
  items: readonly DraftItem[],
  totalProblem: (total: number | null) => string | null,
): string | null {
  const total = scoreOf(draft.total);
  const wrongScore =
    draft.status === 'PRESENT' ? (totalProblem(total) ?? itemsProblem(itemScores(draft, items), total ?? 0)) : null;
  return wrongScore ?? reasonProblem(draft.reason);
}

/** What is sent: scores of present students alone. */
export function writtenScore(
  draft: ScoreDraft,
  items: readonly DraftItem[],
): Omit<ScoreRevisionInput, 'expectedVersion'> {
  const isPresent = draft.status === 'PRESENT';
  return {
    status: draft.status,
    scores: { raw: isPresent ? scoreOf(draft.total) : null, objective: null, subjective: null, standard: null },
    items: isPresent
      ? itemScores(draft, items).map(({ code, selectedOption, score }) => ({ code, selectedOption, score }))
      : [],
    reason: draft.reason.trim(),
  };
}
