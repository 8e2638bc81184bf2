/*
 * Draws the class as a grid of cells in which a teacher records homework states, plus the legend
 * that explains the dots. The register sorts the submissions, derives the class numbers from the
 * sorted rows, and works out for each row its present state and the state a press would lead to. A
 * cell shows both and hands its row back through the callbacks. Nothing is stored here, so a new
 * state appears once the parent passes changed submissions.
 */
import { MessageSquareText } from 'lucide-react';
import { memo } from 'react';
import { attendanceStatusLabels, type ExceptionStatus, exceptionTones } from '#attendance/model/attendance-status.ts';
import { classNames } from '#core/kit/class-names.ts';
import { StateDot } from '#core/kit/Stamp.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { ENROLLMENT_TYPE_LABELS } from '#roster/contract/enrollment-type.ts';
import { homeworkStatusBadge } from '#roster/model/homework-status.ts';
import type { AssignmentState, CheckinTask, TaskSubmission } from '../../../contract/checkin.ts';
import { isChainCheckinTask } from '../../../model/chain-checkin.ts';
import { numbersInClass, sortTaskRoster } from '../../../model/task-roster.ts';
import { nameOf, nextState, stateOf } from '../../../model/task-submissions.ts';
import { StudentGrid, studentCell } from '../../../parts/StudentGrid.tsx';
import type { Absences } from './use-today-absences.ts';

/**
 * The order matters: StateLegend cuts this list after two entries for chain check-in tasks, which
 * leaves UNRECORDED and COMPLETED. An entry put in front of these would change what that shorter
 * legend explains.
 */
const LEGEND: AssignmentState[] = ['UNRECORDED', 'COMPLETED', 'INCOMPLETE', 'MISSING'];

export function StateLegend({ task }: { task: CheckinTask }) {
  const states = isChainCheckinTask(task) ? LEGEND.slice(0, 2) : LEGEND;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring its own frame
    <div role="group" aria-label="完成状态图例" className="flex flex-wrap gap-x-4">
      {states.map((state) => {
        const { label, dot } = homeworkStatusBadge(state);
        return (
          <span key={state} className="inline-flex items-center gap-1.5">
            <StateDot look={dot} />
            {label}
          </span>
        );
      })}
    </div>
  );
}

/** The class as it is called, a cell each. */
export function StudentRegister({
  task,
  submissions,
  numberLength,
  absences,
  isOpen,
  onPress,
  onOpen,
}: {
  task: CheckinTask;
  submissions: readonly TaskSubmission[];
  numberLength: number;
  absences: Absences;
  /**
   * Governs the state button of the cells, not the name button, so a remark can still be opened
   * while recording is closed. For chain check-in tasks an APPROVED row stays locked even when
   * this is true.
   */
  isOpen: boolean;
  /** Both stay the same function, so that a press draws one cell. */
  onPress: (row: TaskSubmission) => void;
  onOpen: (row: TaskSubmission) => void;
}) {
  const rows = sortTaskRoster(submissions, numberLength);
  // Built from the sorted rows, because the grid pairs the two lists by index: rows[3] is shown
  // with numbers[3]. Passing the unsorted submissions here would put numbers beside the wrong
  // students.
  const numbers = numbersInClass(rows, numberLength);
  return (
    <StudentGrid label="按学号登记完成状态">
      {rows.map((row, index) => (
        <StudentStateCell
          key={row.studentId}
          row={row}
          number={numbers[index] ?? ''}
          state={stateOf(task, row)}
          next={nextState(task, stateOf(task, row))}
          absence={absences.get(row.studentId)}
          isOpen={isOpen && !(isChainCheckinTask(task) && row.status === 'APPROVED')}
          onPress={onPress}
          onOpen={onOpen}
        />
      ))}
    </StudentGrid>
  );
}

/** 已完成 is what one expects: only what is missing or late has a full ground. */
const CELL_LOOKS: Record<AssignmentState, string> = {
  UNRECORDED: '',
  COMPLETED: 'bg-good-soft/50',
  INCOMPLETE: 'bg-warn-soft',
  MISSING: 'bg-bad-soft',
};
/**
 * Colours the state line in each state, but the number above it only for MISSING and INCOMPLETE.
 */
const STATE_LOOKS: Record<AssignmentState, string> = {
  UNRECORDED: 'text-ink-3',
  COMPLETED: 'text-good',
  INCOMPLETE: 'font-semibold text-warn',
  MISSING: 'font-semibold text-bad',
};

/** Two targets: the number and state move the state on, the name opens the student. */
const StudentStateCell = memo(function StudentStateCell({
  row,
  number,
  state,
  next,
  absence,
  isOpen,
  onPress,
  onOpen,
}: {
  /**
   * memo compares props by identity. An unchanged student therefore needs to keep the same row
   * object between renders, or the cell is drawn again although nothing in it differs.
   */
  row: TaskSubmission;
  number: string;
  state: AssignmentState;
  /** After a press. */
  next: AssignmentState;
  absence: ExceptionStatus | undefined;
  isOpen: boolean;
  onPress: (row: TaskSubmission) => void;
  onOpen: (row: TaskSubmission) => void;
}) {
  const name = nameOf(row);
  const { label, dot } = homeworkStatusBadge(state);
  // Trimmed so that a number made of spaces counts as none; the tooltip text is then not built,
  // rather than showing its prefix with nothing behind it.
  const studentNo = row.student?.studentNo?.trim();
  // A row without a student record, or without an enrollment type, is treated as NORMAL and gets
  // no enrollment label.
  const enrollment = row.student?.enrollmentType ?? 'NORMAL';
  // These two states tint the number as well as the state line. With COMPLETED, for example, the
  // number keeps its neutral tone and just the line below turns green.
  const isDeviation = state === 'MISSING' || state === 'INCOMPLETE';
  return (
    <div className={classNames(studentCell, 'has-[>:first-child:enabled:hover]:bg-sunken', CELL_LOOKS[state])}>
      <button
        type="button"
        disabled={!isOpen}
        data-tooltip={studentNo && `正式学号：${studentNo}`}
        aria-label={`班内学号 ${number}，${name}，当前${label}，点击改为${homeworkStatusBadge(next).label}`}
        onClick={() => onPress(row)}
        className="pt-1.5 text-left after:absolute after:inset-0 focus-visible:after:outline-2 focus-visible:after:outline-focus focus-visible:after:-outline-offset-2"
      >
        <span className="flex items-center justify-between gap-1">
          <span className={classNames('text-dialog', isDeviation ? STATE_LOOKS[state] : 'text-ink-2')}>{number}</span>
          {absence && (
            <StatusBadge tone={exceptionTones[absence]} className="px-1!">
              {attendanceStatusLabels[absence]}
            </StatusBadge>
          )}
        </span>
        <span className={classNames('flex items-center gap-1 text-note', STATE_LOOKS[state])}>
          <StateDot look={dot} />
          {label}
        </span>
      </button>
      <button
        type="button"
        data-tooltip="点击添加快速备注"
        aria-label={`${name}，${row.remark ? '已有备注，' : ''}点击添加快速备注`}
        onClick={() => onOpen(row)}
        className="relative flex min-h-7 flex-wrap items-center gap-x-1 text-left text-ink text-small hover:text-primary max-md:min-h-10"
      >
        <span className="flex min-w-0 grow items-center gap-1">
          <span className="kit-name">{name}</span>
          {row.remark && <MessageSquareText aria-label="已有备注" className="ml-auto size-3.5 shrink-0 text-ink-3" />}
        </span>
        {enrollment !== 'NORMAL' && (
          <span className="whitespace-nowrap text-[11px] text-ink-3">{ENROLLMENT_TYPE_LABELS[enrollment]}</span>
        )}
      </button>
    </div>
  );
});
