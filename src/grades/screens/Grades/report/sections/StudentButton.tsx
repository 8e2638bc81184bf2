/*
 * Renders a student's name as a button that hands the student to the analysis to be opened, either
 * plain or through NameInTable for rows that also show the student number.
 */
import { NameInTable } from '#roster/parts/NameInTable.tsx';
import type { StudentOfRow } from '../../../../model/statistics/score-rows.ts';
import type { Analysis } from '../use-analysis.ts';

/** A name that opens the student's scores over time. */
export function StudentButton({
  analysis,
  student,
  isBesideNumber,
}: {
  analysis: Analysis;
  student: Pick<StudentOfRow, 'studentId' | 'fullName' | 'studentNo'>;
  isBesideNumber?: boolean;
}) {
  // The name from the analysis takes precedence, and the one in the score row serves when the map
  // lacks the id. Only the display uses the result: onOpenStudent gets the student as passed in.
  const fullName = analysis.names.get(student.studentId) ?? student.fullName;
  return (
    <button
      type="button"
      onClick={() => analysis.onOpenStudent(student)}
      className="min-w-0 font-semibold text-ink transition-colors hover:text-primary max-md:min-h-10"
    >
      {isBesideNumber ? (
        <NameInTable student={{ ...student, fullName }} />
      ) : (
        <span className="kit-name">{fullName}</span>
      )}
    </button>
  );
}
