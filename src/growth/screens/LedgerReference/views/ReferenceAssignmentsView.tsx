/*
 * Shows one assignment's status for each student and lets the teacher correct it. Status tiles at
 * the top count the whole class and act as filters for the list below. Choosing a status in a row
 * sends SET_ASSIGNMENT_STATUS, after which tiles and list are worked out again from the new state.
 * Just the filter is local to the view.
 */
import { CircleCheck, CircleDashed, CircleSlash, Clock } from 'lucide-react';
import { useState } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { countAssignmentStatuses } from '../../../model/ledger-reference.ts';
import { assignmentLabels, type ReferenceAssignment } from '../../../model/ledger-reference-data.ts';
import { ReferenceList, ReferenceListRow, ReferenceSection, ReferenceStudentAvatar } from '../pieces.tsx';
import type { ReferenceViewProps } from '../reference-page.ts';
import { StatusButtons } from './StatusButtons.tsx';

/**
 * Used twice in each row, for the badge and for the StatusButtons beneath it, so both show a
 * status in the same colours.
 */
const tones: Record<ReferenceAssignment, string> = {
  PENDING: 'bg-sunken text-ink-2',
  SUBMITTED: 'bg-good-soft text-good',
  LATE: 'bg-warn-soft text-warn',
  EXEMPT: 'bg-info-soft text-info',
};
/**
 * Looked up by status in each row, so a status added to the model needs an icon here before this
 * compiles.
 */
const icons = { PENDING: CircleDashed, SUBMITTED: CircleCheck, LATE: Clock, EXEMPT: CircleSlash };
/**
 * Object.keys returns plain strings, hence the cast. The order of the keys in assignmentLabels
 * decides the order of the tiles.
 */
const statuses = Object.keys(assignmentLabels) as ReferenceAssignment[];

export function ReferenceAssignmentsView({ state, send }: ReferenceViewProps) {
  // 'ALL' means no filter. Being local, it returns to 'ALL' when the user leaves the view and
  // comes back.
  const [filter, setFilter] = useState<ReferenceAssignment | 'ALL'>('ALL');
  // Taken from the full state and not from the filtered list, so the figures on the tiles do not
  // change when a filter is set.
  const counts = countAssignmentStatuses(state);
  // A student without an entry counts as PENDING, and the filter, badge and buttons all go through
  // this function to agree on that.
  const statusOf = (studentId: string) => state.assignmentStatuses[studentId] ?? 'PENDING';
  // Recomputed on each render. With the filter on LATE, a student who is switched to SUBMITTED
  // therefore drops out of the list at once.
  const shown = state.students.filter(({ id }) => filter === 'ALL' || statusOf(id) === filter);
  // Pressing the active tile again goes back to 'ALL', which is why there is no separate button
  // for showing everyone. The section's title follows the filter.
  return (
    <>
      <header className="rounded-sheet border border-line bg-sheet p-3">
        <p className="text-ink-3 text-note">当前任务</p>
        <h2 className="font-semibold text-ink">语文 · 单元阅读练习</h2>
        <p className="flex justify-between text-note">
          <span>截止今天 18:00</span>
          <span>状态可更正</span>
        </p>
      </header>
      <div className="grid grid-cols-4 gap-2">
        {statuses.map((status) => (
          <button
            key={status}
            type="button"
            aria-pressed={status === filter}
            onClick={() => setFilter(status === filter ? 'ALL' : status)}
            className="rounded-sheet border border-line bg-sheet py-2 text-center text-note transition-colors hover:bg-sunken aria-pressed:border-primary aria-pressed:bg-primary-soft"
          >
            <span className="block font-semibold text-ink text-page">{counts[status]}</span>
            {assignmentLabels[status]}
          </button>
        ))}
      </div>
      <ReferenceSection
        title={filter === 'ALL' ? '全部学生' : assignmentLabels[filter]}
        description="点击学生状态后直接选择目标状态"
      >
        <ReferenceList>
          {shown.map((student) => {
            const status = statusOf(student.id);
            // Given a capital name so that JSX renders it as a component.
            const Icon = icons[status];
            // This row gets no onClick, so it stays a plain div and shows no arrow. StatusButtons
            // sits below it for each student, and the key is on the wrapper that holds both.
            return (
              <div key={student.id}>
                <ReferenceListRow
                  leading={<ReferenceStudentAvatar student={student} size="small" />}
                  title={student.name}
                  meta={student.group}
                  trailing={
                    <span
                      className={classNames(
                        'flex h-6 shrink-0 items-center gap-1 rounded-stamp px-2 text-note [&>svg]:size-3.5',
                        tones[status],
                      )}
                    >
                      <Icon />
                      {assignmentLabels[status]}
                    </span>
                  }
                />
                <StatusButtons
                  labels={assignmentLabels}
                  tones={tones}
                  value={status}
                  onChoose={(next) => send({ type: 'SET_ASSIGNMENT_STATUS', studentId: student.id, status: next })}
                />
              </div>
            );
          })}
        </ReferenceList>
      </ReferenceSection>
    </>
  );
}
