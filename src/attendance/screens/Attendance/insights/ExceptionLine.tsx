/*
 * Formats a student's name with an optional remark and lays out such names as one stamped line for
 * a status.
 */
import type { ReactNode } from 'react';
import type { MarkableStatus } from '../../../model/attendance-status.ts';
import { AttendanceStamp } from '../../../parts/AttendanceStamp.tsx';

/**
 * An empty remark gives the bare name, without a pair of empty brackets.
 */
export const withRemark = (name: string, remark: string) => (remark ? `${name}（${remark}）` : name);

/** One kind of exception with those concerned. */
export function ExceptionLine({
  status,
  label,
  children,
}: {
  status: MarkableStatus;
  label: string;
  children: ReactNode;
}) {
  return (
    <li aria-label={`${label}名单`} className="flex gap-2 text-small">
      <AttendanceStamp status={status} />
      <span className="min-w-0 flex-1 text-ink">{children}</span>
    </li>
  );
}
