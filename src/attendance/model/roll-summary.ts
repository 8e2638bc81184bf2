import { tellApart } from '#roster/model/student-names.ts';
import type { AttendanceRow, RollRow } from './attendance-row.ts';
import { countAttendanceStatuses, isException, isPresent } from './attendance-status.ts';

/** Who is not expected at school, and so counts neither as present nor as missing. */
export interface DenominatorRules {
  excludeSuspended: boolean;
  excludeLongLeave: boolean;
}

type CountedRow = Pick<RollRow, 'status' | 'enrollmentStatus'>;

const expectedRows = <Row extends CountedRow>(
  rows: readonly Row[],
  { excludeSuspended, excludeLongLeave }: DenominatorRules,
) =>
  rows.filter(
    ({ status, enrollmentStatus }) =>
      status !== 'VOID' &&
      !(excludeSuspended && enrollmentStatus === 'SUSPENDED') &&
      !(excludeLongLeave && enrollmentStatus === 'LONG_LEAVE'),
  );

export const countAttendanceDenominator = (
  rows: readonly CountedRow[],
  excludeSuspended = true,
  excludeLongLeave = true,
): number => expectedRows(rows, { excludeSuspended, excludeLongLeave }).length;

/** The figures of a roll. Who is not expected is missing from both sides of the rate, so it never exceeds 100. */
export function summarizeRoll(rows: readonly AttendanceRow[], rules: DenominatorRules) {
  const expected = expectedRows(rows, rules);
  const present = expected.filter(({ status }) => isPresent(status)).length;
  return {
    counts: countAttendanceStatuses(rows),
    present,
    expected: expected.length,
    total: rows.filter(({ status }) => status !== 'VOID').length,
    rate: expected.length > 0 ? Math.round((present / expected.length) * 100) : 100,
    exceptions: tellApart(rows).filter(({ status }) => isException(status)),
  };
}

export type RollSummary = ReturnType<typeof summarizeRoll>;
