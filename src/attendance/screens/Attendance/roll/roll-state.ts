import { createContext, useContext } from 'react';
import type { AttendancePatch, AttendanceRow } from '../../../model/attendance-row.ts';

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

export function useRollState({ recordId, status }: AttendanceRow) {
  const { hasChanges, isBusy } = useContext(RollState);
  return { isBusy, canVoid: !isBusy && !hasChanges && recordId !== null && status !== 'VOID' };
}
