/*
 * Offers the actions at the end of a student's row: the link to the file for everybody, and
 * restoring and deleting for good only for an archived student. The two buttons merely pass the
 * student on; the question to the user and the change itself are up to the handlers.
 */
import { Link } from 'react-router';
import type { CockpitStudentRow } from '../../../contract/roster-overview.ts';
import { studentFileLink } from '../../../parts/student-file-link.ts';

export interface StudentActions {
  onRestore: (student: CockpitStudentRow) => void;
  onDelete: (student: CockpitStudentRow) => void;
}

/**
 * Also takes the primary colour inside an element marked aria-selected, which the table sets on
 * its chosen row. The entries of the phone list carry no such mark.
 */
const look = 'transition-colors hover:text-primary in-aria-selected:text-primary max-md:py-2.5';

export function RowActions({ student, onRestore, onDelete }: StudentActions & { student: CockpitStudentRow }) {
  const { studentId, fullName, status } = student;
  return (
    <span className="inline-flex items-center gap-3 whitespace-nowrap">
      {status === 'ARCHIVED' && (
        <>
          <button
            type="button"
            title="恢复在读"
            aria-label={`恢复${fullName}`}
            onClick={() => onRestore(student)}
            className={look}
          >
            恢复
          </button>
          <button
            type="button"
            title="彻底删除"
            aria-label={`彻底删除${fullName}`}
            onClick={() => onDelete(student)}
            className="text-bad hover:underline max-md:py-2.5"
          >
            彻底删除
          </button>
        </>
      )}
      <Link
        {...studentFileLink(studentId)}
        title="查看学生档案"
        aria-label={`打开${fullName}的完整档案`}
        className={look}
      >
        档案
      </Link>
    </span>
  );
}
