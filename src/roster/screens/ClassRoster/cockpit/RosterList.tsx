/*
 * Lists the students as rows with face, name and a line of facts, for screens too narrow for the
 * table. A press on the row or on the name selects the student through cockpit.select. At the
 * right end stand today's attendance, the homework dots and a link to the file, or the row actions
 * if the student is archived. The sheet above supplies the filters, as this list has no column
 * heads.
 */
import { ChevronRight } from 'lucide-react';
import { useRef } from 'react';
import { Link } from 'react-router';
import { useGradually } from '#core/kit/use-gradually.ts';
import type { CockpitStudentRow } from '../../../contract/roster-overview.ts';
import { GenderMark } from '../../../parts/GenderMark.tsx';
import { studentFileLink } from '../../../parts/student-file-link.ts';
import { RecentHomeworkDots } from './RecentHomeworkDots.tsx';
import { RowActions, type StudentActions } from './RowActions.tsx';
import { RowFace } from './RowFace.tsx';
import { SchoolType, TodayAttendanceChip } from './RowFacts.tsx';
import { isPressOnRow } from './row-press.ts';
import type { Cockpit } from './use-cockpit.ts';

/** The roster on phones: whom one looks for and how they are today. What can be changed stands in the student's card. */
export function RosterList({ cockpit, actions }: { cockpit: Cockpit; actions: StudentActions }) {
  // Keyed by student id below, so rows already drawn are kept while the list handed over by
  // useGradually changes.
  const shown = useGradually(cockpit.students);
  return (
    <ul className="kit-rows border-line border-t">
      {shown.map((student) => (
        <StudentEntry key={student.studentId} student={student} cockpit={cockpit} actions={actions} />
      ))}
    </ul>
  );
}

/**
 * An archived student gets RowActions in place of attendance, dots and arrow; the link to the file
 * is not lost, as RowActions brings its own. For the others, attendance is looked up for the last
 * teaching day, which is undefined while there is no data or no such day.
 */
function StudentEntry({
  student,
  cockpit,
  actions,
}: {
  student: CockpitStudentRow;
  cockpit: Cockpit;
  actions: StudentActions;
}) {
  // A missing student number is shown as a dash. The class positions are joined with '、' and, when
  // there are none, leave out their leading dot as well.
  const { studentId, studentNo, fullName, gender, classPositions } = student;
  const nameButton = useRef<HTMLButtonElement>(null);
  // Hands over the name's button along with the student, even when the press fell elsewhere on the
  // row. Presses on the links and buttons inside bubble up to the row too, which is why its
  // handler asks isPressOnRow first.
  const select = () => cockpit.select(student, nameButton.current);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the keyboard has the name, which is a button
    <li
      onClick={(event) => isPressOnRow(event) && select()}
      className="flex min-h-15 items-center gap-3 border-line border-b py-1.5 pl-4 last:border-b-0"
    >
      <RowFace student={student} className="size-9" />
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2">
          <button
            ref={nameButton}
            type="button"
            aria-label={`预览${fullName}的学生档案卡片`}
            onClick={select}
            className="min-w-0 font-semibold text-ink"
          >
            <span className="kit-name">{fullName}</span>
          </button>
          <GenderMark gender={gender} />
        </div>
        <p className="truncate text-note">
          {studentNo || '—'} · <SchoolType student={student} />
          {classPositions.length > 0 && ` · ${classPositions.join('、')}`}
        </p>
      </div>
      {student.status === 'ARCHIVED' ? (
        <span className="pr-4 text-small">
          <RowActions student={student} {...actions} />
        </span>
      ) : (
        <>
          <div className="flex shrink-0 flex-col items-end gap-1 text-small">
            <TodayAttendanceChip student={student} todayDate={cockpit.load.data?.teachingDays.at(-1)} />
            <RecentHomeworkDots studentId={studentId} />
          </div>
          <Link
            {...studentFileLink(studentId)}
            aria-label={`打开${fullName}的完整档案`}
            className="-ml-3 grid size-11 shrink-0 place-items-center text-ink-3"
          >
            <ChevronRight />
          </Link>
        </>
      )}
    </li>
  );
}
