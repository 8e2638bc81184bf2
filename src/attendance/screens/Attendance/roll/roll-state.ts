import { createContext, useContext } from 'react';
import { type AttendancePatch, type AttendanceRow, isClosed } from '../../../model/attendance-row.ts';

export interface RollActions {
  mark: (studentId: string, patch: AttendancePatch) => void;
  openVoidDialog: (row: AttendanceRow) => void;
}

/**
 * What changes with every mark and every save. Seats are not told, or all of them would be drawn again; the card that
 * stands open asks here.
 */
const RollState = createContext({ hasChanges: false, isBusy: false });
export const RollStateProvider = RollState.Provider;

export function useRollState(row: AttendanceRow) {
  const { hasChanges, isBusy } = useContext(RollState);
  const canVoid = !isBusy && !hasChanges && row.recordId !== null && row.status !== 'VOID';
  const canMark = !isBusy && !isClosed(row);
  // A note is stored with a mark, and would be lost without one.
  return { canMark, canNote: canMark && row.status !== 'UNKNOWN', canVoid };
}
