import { formatMetricNumber } from '../../../model/formats.ts';

/** What nobody collected is no 0. */
export const failuresText = (failures: number | null | undefined) =>
  failures == null ? '未采集' : formatMetricNumber(failures);

export function failureCoverageLabel(coverage: string): string {
  if (coverage === 'PARTIAL') return '部分采集';
  return coverage === 'COLLECTING' ? '持续采集' : '未采集';
}

/** Which of all people a page shows: 第 101–120 位. */
export function positionsText(offset: number, shown: number, total: number): string {
  return `第 ${total === 0 ? 0 : offset + 1}–${Math.min(offset + shown, total)} 位`;
}
