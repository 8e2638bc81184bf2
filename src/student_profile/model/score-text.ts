import type { RecentScore } from '../contract.ts';

/** 92 / 100, or why there is no score. */
export function scoreText({ rawScore, fullScore, scoreStatus }: RecentScore): string {
  if (rawScore === null) return scoreStatus;
  return fullScore === null ? String(rawScore) : `${rawScore} / ${fullScore}`;
}
