import { type ReactNode, useMemo, useState } from 'react';
import { SeatedClass } from '#seating/parts/SeatedClass.tsx';
import { type AttendanceRow, sortAttendanceRowsByEnrollment } from '../../../model/attendance-row.ts';
import { AttendanceStudentCell } from './AttendanceStudentCell.tsx';
import type { RollActions } from './roll-state.ts';

interface SeatingRollCallProps extends RollActions {
  classId: string;
  rows: readonly AttendanceRow[];
  canEdit: boolean;
  showClubBadges: boolean;
  /** What there is to say of the roll, in one line with the buttons of the room. */
  children: ReactNode;
}

const isMarkable = ({ status }: AttendanceRow) => status !== 'VOID';

/** The roll of the class as it sits in the room. */
export function SeatingRollCall({ classId, rows, children, ...cell }: SeatingRollCallProps) {
  const [isStudentView, setStudentView] = useState(false);
  const students = useMemo(() => sortAttendanceRowsByEnrollment(rows), [rows]);
  return (
    <SeatedClass
      classId={classId}
      students={students}
      isPressable={isMarkable}
      label="座位点名矩阵"
      withoutPlan="；未排座学生仍可在下方点名。"
      isStudentView={isStudentView}
      onPerspectiveChange={setStudentView}
      drawStudent={(row, how) => <AttendanceStudentCell key={row.studentId} row={row} {...how} {...cell} />}
    >
      {children}
    </SeatedClass>
  );
}
