import type { ScoreStatus } from '../contract/scores.ts';

const LABELS: Record<ScoreStatus, string> = { PRESENT: '正常', ABSENT: '缺考', EXEMPT: '免考', MISSING: '未录入' };

export const scoreStatusLabel = (status: string): string =>
  Object.hasOwn(LABELS, status) ? LABELS[status as ScoreStatus] : status;
