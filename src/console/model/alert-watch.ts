/** What was counted in 5 full minutes. */
export interface ErrorFigures {
  errors: number;
  /** All answers, where they are counted. */
  requests?: number;
  /** Somebody was there: where nobody asks, nothing fails. */
  hasData: boolean;
}

const AGAIN_AFTER_MS = 30 * 60_000;

const isSurge = ({ errors, requests }: ErrorFigures, rule: { threshold: number; errorRate: number }) =>
  errors >= rule.threshold && (requests === undefined || errors * 100 >= requests * rule.errorRate);

/** What is to be told now, when `alertedAt` was told last of the same surge. */
export function eventOf(
  figures: ErrorFigures,
  rule: { threshold: number; errorRate: number; alertedAt: Date | null },
  minute: Date,
): 'anomaly' | 'recovered' | null {
  const { alertedAt } = rule;
  if (isSurge(figures, rule)) {
    return !alertedAt || minute.getTime() - alertedAt.getTime() >= AGAIN_AFTER_MS ? 'anomaly' : null;
  }
  return alertedAt && figures.hasData ? 'recovered' : null;
}
