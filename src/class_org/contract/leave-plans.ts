/** Days of leave that parents have entered for their child. */
export interface LeavePlan {
  id: string;
  studentId: string;
  /** As 2026-09-01; both days belong to the leave. */
  startDate: string;
  endDate: string;
  /** Empty when none was given. */
  reason: string;
  status: 'ACTIVE' | 'CANCELED';
  setByUserId: number | null;
  createdAt: string | null;
  updatedAt: string | null;
}
