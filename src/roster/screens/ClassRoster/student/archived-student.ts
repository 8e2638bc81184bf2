import type { CockpitStudentRow } from '../../../contract/roster-overview.ts';

export interface ArchivedStudentDialogProps {
  student: CockpitStudentRow;
  classId: string;
  open: boolean;
  onClose: () => void;
  /** The student is no longer among the archived ones. */
  onDone: () => void;
}
