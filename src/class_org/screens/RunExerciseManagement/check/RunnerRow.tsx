/*
 * One student's row in the roll, with name, leader role, exemption and a button for each roll
 * status. The row keeps no state: the pressed button follows the mark it is given, and a press
 * only reports the status to the caller, which feeds the new mark back in.
 */
import { classNames } from '#core/kit/class-names.ts';
import { Tag } from '#core/kit/StatusBadge.tsx';
import { nameBesideNumber } from '#roster/model/student-names.ts';
import { StudentAvatar } from '#roster/parts/student-avatar/StudentAvatar.tsx';
import { type RunRollStatus, runRollLabels, runRollStatuses } from '../../../model/run-exercise/run-records.ts';
import { findActiveExemption, type Runner } from '../../../model/run-exercise/run-roll.ts';
import { type RunExerciseSettings, runLeaderLabels } from '../../../model/run-exercise/run-settings.ts';

/** What is normal stays quiet. */
const pressedLooks: Record<RunRollStatus, string> = {
  PRESENT: 'aria-pressed:border-line-strong aria-pressed:bg-raised aria-pressed:text-ink',
  LATE: 'aria-pressed:border-warn aria-pressed:bg-warn aria-pressed:text-sheet',
  LEAVE: 'aria-pressed:border-info aria-pressed:bg-info aria-pressed:text-sheet',
  EXEMPT: 'aria-pressed:border-field aria-pressed:bg-field aria-pressed:text-sheet',
};

export function RunnerRow({
  student: { id, fullName, studentNo, gender },
  settings: { leaders, exemptions },
  date,
  mark = 'PRESENT',
  onMark,
}: {
  student: Runner & { gender: string | null };
  settings: RunExerciseSettings;
  date: string;
  /**
   * Undefined stands for a student without an entry in the day's attendance. The default then
   * shows PRESENT as pressed, but nothing is written until somebody presses a button.
   */
  mark: RunRollStatus | undefined;
  /**
   * Also called when the pressed status is pressed again, with that same status; there is no way
   * to clear a mark from here.
   */
  onMark: (status: RunRollStatus) => void;
}) {
  const leader = leaders.find(({ studentId }) => studentId === id);
  // Looked up for the date shown, not for today, so the same student can be exempt on one day and
  // not on another. It changes just the texts: the reason takes the place of the student number,
  // and the name is then written in full instead of by nameBesideNumber. The pressed button still
  // comes from the mark.
  const exemption = findActiveExemption(exemptions, id, date);
  return (
    <li className="-mt-px -ml-px flex min-h-13 items-center gap-2.5 border-line-strong border-t border-l border-dashed px-4 py-2">
      <StudentAvatar studentId={id} studentName={fullName} gender={gender} className="size-7 shrink-0" />
      <div className="min-w-0 flex-1">
        <p className="flex flex-wrap items-center gap-x-1.5 text-ink">
          <span className="kit-name">{exemption ? fullName : nameBesideNumber({ fullName, studentNo })}</span>
          {leader && <Tag>{runLeaderLabels[leader.role]}</Tag>}
        </p>
        <p className="truncate text-ink-3 text-note">{exemption ? `免跑：${exemption.reason}` : studentNo}</p>
      </div>
      <fieldset aria-label={`${fullName}的出勤`} className="flex h-small shrink-0 rounded-full bg-sunken p-0.5">
        {runRollStatuses.map((status) => (
          <button
            key={status}
            type="button"
            aria-pressed={status === mark}
            onClick={() => onMark(status)}
            className={classNames(
              'rounded-full border border-transparent px-2 text-note transition-colors hover:text-ink aria-pressed:font-semibold',
              pressedLooks[status],
            )}
          >
            {runRollLabels[status]}
          </button>
        ))}
      </fieldset>
    </li>
  );
}
