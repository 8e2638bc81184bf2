import type { StudentOfRow } from '../../../../model/statistics/score-rows.ts';
import type { Analysis } from '../use-analysis.ts';

/** A name that opens the student's scores over time. */
export const StudentButton = ({
  analysis,
  student,
}: {
  analysis: Analysis;
  student: Pick<StudentOfRow, 'studentId' | 'fullName' | 'studentNo'>;
}) => (
  <button
    type="button"
    onClick={() => analysis.onOpenStudent(student)}
    className="min-w-0 font-semibold text-ink transition-colors hover:text-primary max-md:min-h-10"
  >
    <span className="kit-name">{analysis.names.get(student.studentId) ?? student.fullName}</span>
  </button>
);
