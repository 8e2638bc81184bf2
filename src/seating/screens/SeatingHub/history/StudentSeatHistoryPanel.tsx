/*
 * Lets the teacher pick a student and shows that student's seat in the current plan, followed by
 * the seat in each saved snapshot. StudentSeatHistory keeps the chosen id and has
 * studentSeatHistory work out the placements anew on each render from the workbench draft. Round
 * and SeatPlacementSummary then draw the current seat and the saved ones in the same way.
 */
import { useState } from 'react';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { type SeatPlacement, studentSeatHistory } from '../../../model/seat-placements.ts';
import { formatSnapshotTime } from '../../../model/seat-snapshots.ts';
import { CollapsiblePanel } from '../CollapsiblePanel.tsx';
import { useSeatingWorkbench } from '../seating-workbench.ts';

/** Where one student has sat, and with whom. */
export function StudentSeatHistoryPanel() {
  return (
    <CollapsiblePanel
      title="学生座位历史"
      ariaLabel="学生座位历史"
      description="查看学生历次座位和同桌变化，仅含已保存记录。"
      defaultOpen={false}
    >
      <StudentSeatHistory />
    </CollapsiblePanel>
  );
}

function StudentSeatHistory() {
  const { input, currentPlan, snapshots } = useSeatingWorkbench().draft;
  // Empty until someone is chosen, which matches the value of the first option.
  const [studentId, setStudentId] = useState('');
  const { students } = input;
  // Stands after the hooks on purpose: returning before useState would change the order of hooks
  // once students appear.
  if (students.length === 0) return <p role="status">当前班级没有可查看的学生。</p>;

  // Without a ready plan there is no current seat to look up, and null goes on in its place. The
  // snapshots are still searched.
  const plan = currentPlan.kind === 'ready' ? currentPlan.record.plan : null;
  const current = plan && { layout: plan.layout, assignments: plan.generation.assignments };
  // A falsy result brings up the hint to choose a student instead of the history.
  const history = studentSeatHistory(studentId, students, current, snapshots);
  return (
    <>
      <Field label="选择学生">
        <Select
          aria-label="选择要查看座位历史的学生"
          value={studentId}
          onChange={(event) => setStudentId(event.target.value)}
        >
          <option value="">请选择学生</option>
          {students.map(({ id, displayName }) => (
            <option key={id} value={id}>
              {displayName}
            </option>
          ))}
        </Select>
      </Field>
      {history ? (
        <section aria-live="polite" aria-label={`${history.student.displayName}的座位历史`} className="mt-3 text-small">
          <h3 className="font-semibold text-body text-ink">{history.student.displayName}</h3>
          <section aria-label="当前保存方案座位" className="mt-2">
            <Round title="当前座位" note="班级当前保存方案" placement={history.currentPlacement} />
          </section>
          <h4 className="mt-3 border-line border-t pt-3 text-note">已保存快照</h4>
          {history.savedRounds.length === 0 ? (
            <p className="mt-1 text-ink-3">暂无已保存的历史座位快照。保存并应用座位表后，这里会记录每次座位变化。</p>
          ) : (
            <ol aria-label={`${history.student.displayName}的已保存座位快照`} className="mt-1 flex flex-col gap-2.5">
              {history.savedRounds.map(({ id, name, createdAt, placement }) => (
                <li key={id}>
                  <Round title={name} note={formatSnapshotTime(createdAt)} placement={placement} />
                </li>
              ))}
            </ol>
          )}
        </section>
      ) : (
        <p className="mt-2 text-ink-3 text-note">选择一名学生后，可查看当前座位以及每次已保存快照中的同桌和位置。</p>
      )}
    </>
  );
}

/**
 * One entry for both uses: the note is a fixed text for the current plan and the time of saving
 * for a snapshot. A null placement is passed on for the summary to explain.
 */
function Round({ title, note, placement }: { title: string; note: string; placement: SeatPlacement | null }) {
  return (
    <>
      <p className="flex items-baseline justify-between gap-3">
        <span className="truncate text-ink">{title}</span>
        <span className="shrink-0 text-ink-3 text-note">{note}</span>
      </p>
      <SeatPlacementSummary placement={placement} />
    </>
  );
}

function SeatPlacementSummary({ placement }: { placement: SeatPlacement | null }) {
  // A student may have no seat in an arrangement, for instance one who joined the class after that
  // snapshot. The entry stays in the list and says so.
  if (!placement) return <p className="text-ink-3">本次座位方案中没有该学生的座位记录。</p>;
  // Without desk mates the joined text is empty and 暂无 takes its place; two names are joined as
  // 甲、乙.
  const { seatLabel, positionDescription, deskMates } = placement;
  return (
    <>
      <p>
        {seatLabel} · {positionDescription}
      </p>
      <p>同桌：{deskMates.map(({ displayName }) => displayName).join('、') || '暂无'}</p>
    </>
  );
}
