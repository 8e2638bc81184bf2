import { type DayPart, MOST_PERIODS, type PeriodDefinition } from '../contract.ts';

// The lesson times of a school day. Lessons name their period by its number alone.

export const dayPartLabels: Record<DayPart, string> = {
  EARLY_MORNING: '早晨',
  MORNING: '上午',
  AFTERNOON: '下午',
  EVENING: '晚间',
};

/** For periods that don't say it themselves. */
export function dayPartOfStart(startTime: string): DayPart {
  if (startTime < '07:00') return 'EARLY_MORNING';
  if (startTime < '12:00') return 'MORNING';
  return startTime < '18:00' ? 'AFTERNOON' : 'EVENING';
}

const period = (periodNo: number, startTime: string, endTime: string): PeriodDefinition => ({
  periodNo,
  label: '',
  startTime,
  endTime,
  dayPart: dayPartOfStart(startTime),
  breakLabel: null,
});

/** What holds until the school has set its own. */
export const defaultPeriods: readonly PeriodDefinition[] = [
  period(1, '08:00', '08:45'),
  period(2, '08:55', '09:40'),
  period(3, '10:00', '10:45'),
  period(4, '10:55', '11:40'),
  period(5, '14:00', '14:45'),
  period(6, '14:55', '15:40'),
  period(7, '16:00', '16:45'),
  period(8, '16:55', '17:40'),
];

export const isValidPeriodNo = (value: unknown): value is number =>
  typeof value === 'number' && Number.isInteger(value) && value >= 1 && value <= MOST_PERIODS;

export const defaultPeriodLabel = (periodNo: number): string => `第${periodNo}节`;

export const hasDefaultPeriodLabel = (label: string, periodNo: number): boolean =>
  label.trim() === defaultPeriodLabel(periodNo);

type Numbered = Pick<PeriodDefinition, 'periodNo'>;

export function comparePeriodsByNumber(a: Numbered, b: Numbered): number {
  const rank = ({ periodNo }: Numbered) => (isValidPeriodNo(periodNo) ? periodNo : MOST_PERIODS + 1);
  return rank(a) - rank(b);
}

/** Numbers the rows from 1 as they stand. Names that only told the old number tell the new one. */
export function numberPeriods<Row extends Pick<PeriodDefinition, 'periodNo' | 'label'>>(rows: readonly Row[]): Row[] {
  return rows.map((row, index) => {
    const periodNo = index + 1;
    const label = row.label.trim();
    const isNamed = label !== '' && !hasDefaultPeriodLabel(label, row.periodNo);
    return { ...row, periodNo, label: isNamed ? label : defaultPeriodLabel(periodNo) };
  });
}

/** The same in the order of their former numbers. */
export const normalizePeriodList = <Row extends Pick<PeriodDefinition, 'periodNo' | 'label'>>(
  periods: readonly Row[],
): Row[] => numberPeriods([...periods].sort(comparePeriodsByNumber));

const isTime = (text: string) => /^\d{2}:\d{2}$/.test(text);

export const validatePeriodList = (periods: readonly PeriodDefinition[]): boolean =>
  periods.every(
    ({ periodNo, label, startTime, endTime }) =>
      isValidPeriodNo(periodNo) && label.trim() !== '' && isTime(startTime) && isTime(endTime) && endTime > startTime,
  );

type WithBreak = Pick<PeriodDefinition, 'breakLabel'>;

/**
 * Stored, a row names the break after it; in an editor, the break before it, so that the name moves along with the
 * period that follows. Both need the rows in their order.
 */
export const breakLabelsToEditorForm = <Row extends WithBreak>(stored: readonly Row[]): Row[] =>
  stored.map((row, index) => ({ ...row, breakLabel: stored[index - 1]?.breakLabel ?? null }));

export const breakLabelsToStoredForm = <Row extends WithBreak>(edited: readonly Row[]): Row[] =>
  edited.map((row, index) => ({ ...row, breakLabel: edited[index + 1]?.breakLabel ?? null }));
