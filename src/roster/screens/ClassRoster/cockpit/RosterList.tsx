import { useRef } from 'react';
import { useGradually } from '#core/kit/use-gradually.ts';
import type { CockpitStudentRow } from '../../../contract/roster-overview.ts';
import { GenderMark } from '../../../parts/GenderMark.tsx';
import { StudentAvatarSettingsPopover } from '../../../parts/student-avatar/StudentAvatarSettingsPopover.tsx';
import { ClassPositionsEditor } from '../student/ClassPositionsEditor.tsx';
import { RecentHomeworkDots } from './RecentHomeworkDots.tsx';
import { RowActions, type StudentActions } from './RowActions.tsx';
import { SchoolType, TodayAttendanceChip } from './RowFacts.tsx';
import { isPressOnRow } from './row-press.ts';
import type { Cockpit } from './use-cockpit.ts';

/** The roster on phones. */
export function RosterList({ cockpit, actions }: { cockpit: Cockpit; actions: StudentActions }) {
  const shown = useGradually(cockpit.students);
  return (
    <ul className="border-line border-t">
      {shown.map((student) => (
        <StudentEntry key={student.studentId} student={student} cockpit={cockpit} actions={actions} />
      ))}
    </ul>
  );
}

function StudentEntry({
  student,
  cockpit,
  actions,
}: {
  student: CockpitStudentRow;
  cockpit: Cockpit;
  actions: StudentActions;
}) {
  const { studentId, studentNo, fullName, gender } = student;
  const nameButton = useRef<HTMLButtonElement>(null);
  const editable = cockpit.canEdit(student);
  const select = () => cockpit.select(student, nameButton.current);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the keyboard has the name, which is a button
    <li
      onClick={(event) => isPressOnRow(event) && select()}
      className="flex gap-3 border-line border-b px-4 py-2.5 last:border-b-0"
    >
      <StudentAvatarSettingsPopover
        readOnly
        studentId={studentId}
        studentName={fullName}
        gender={gender}
        className="size-9"
      />
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2">
          <button
            ref={nameButton}
            type="button"
            aria-label={`预览${fullName}的学生档案卡片`}
            onClick={select}
            className="kit-name font-semibold text-ink"
          >
            {fullName}
          </button>
          <GenderMark gender={gender} />
          <span className="text-note">{studentNo || '—'}</span>
          <span className="ml-auto">
            <SchoolType student={student} />
          </span>
        </div>
        {(editable || student.classPositions.length > 0) && (
          <ClassPositionsEditor
            student={student}
            editable={editable}
            subjectNames={cockpit.subjectNames}
            onSave={cockpit.savePositions}
          />
        )}
        <div className="flex items-center gap-x-3 text-note">
          <span>近5次作业</span>
          <RecentHomeworkDots homework={cockpit.homework} studentId={studentId} />
          <TodayAttendanceChip student={student} todayDate={cockpit.load.data?.teachingDays.at(-1)} />
          <span className="ml-auto text-small">
            <RowActions student={student} {...actions} />
          </span>
        </div>
      </div>
    </li>
  );
}
