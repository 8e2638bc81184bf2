/*
 * Shows the card for one student, with a button for each state, a note field and a way to void the
 * record. It keeps no state: the row comes in through props, and each edit goes out through `mark`
 * as a patch with a single field. What may be pressed comes from useRollState, which reads a
 * context, so an open card follows a save even when the cell around it is not drawn again.
 */
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { LimitedInput } from '#core/kit/LimitedField.tsx';
import { nameBesideNumber } from '#roster/model/student-names.ts';
import { LONGEST_ATTENDANCE_NOTE } from '../../../contract.ts';
import type { AttendanceRow } from '../../../model/attendance-row.ts';
import { attendanceStatusOptions, type MarkableStatus } from '../../../model/attendance-status.ts';
import { AttendanceStamp } from '../../../parts/AttendanceStamp.tsx';
import { type RollActions, useRollState } from './roll-state.ts';

/** Of a student whose mark outlives the membership. */
export const HAS_LEFT = '已离开本班';

const CHOSEN: Record<MarkableStatus, string> = {
  PRESENT: 'border-good bg-good-soft font-semibold',
  LATE: 'border-warn bg-warn-soft font-semibold',
  LEAVE: 'border-info bg-info-soft font-semibold',
  ABSENT: 'border-bad bg-bad-soft font-semibold',
};

/** Marks one student: a press on a state is all it takes, a note can be added. */
export function MarkCard({
  row,
  mark,
  openVoidDialog,
  onDone,
}: RollActions & { row: AttendanceRow; onDone: () => void }) {
  const { studentId, fullName, studentNo, status, note, hasLeft } = row;
  // For a row that is UNKNOWN and not closed, with nothing busy, `canMark` is true and `canNote`
  // false: a state comes first, then the note. `canVoid` further needs a stored record and no
  // unsaved changes.
  const { canMark, canNote, canVoid } = useRollState(row);
  return (
    <div className="flex flex-col gap-2">
      <p className="flex items-baseline justify-between gap-2">
        <span className="font-semibold text-ink">{nameBesideNumber(row)}</span>
        {studentNo && <span className="truncate text-ink-3 text-note">学号 {studentNo}</span>}
      </p>
      {hasLeft && <p className="text-note">{HAS_LEFT}，本条记录只能作废。</p>}
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form */}
      <div role="group" aria-label={`${fullName}考勤状态`} className="grid grid-cols-2 gap-2">
        {attendanceStatusOptions.map((option) => {
          const isChosen = option.value === status;
          // UNKNOWN and VOID match no option, so then no button is pressed and none asks for the
          // focus. The attribute has to be undefined, because React would write a false out as
          // text and the attribute would be there all the same.
          return (
            <button
              key={option.value}
              type="button"
              disabled={!canMark}
              aria-pressed={isChosen}
              data-initial-focus={isChosen || undefined}
              onClick={() => {
                mark(studentId, { status: option.value });
                onDone();
              }}
              className={classNames(
                'flex h-control items-center gap-2 rounded-control border px-2 text-ink transition-colors',
                isChosen ? CHOSEN[option.value] : 'border-line-strong enabled:hover:bg-sunken disabled:text-ink-3',
              )}
            >
              <AttendanceStamp status={option.value} />
              {option.label}
            </button>
          );
        })}
      </div>
      <LimitedInput
        quiet
        disabled={!canNote}
        maxLength={LONGEST_ATTENDANCE_NOTE}
        value={note}
        onValueChange={(text) => mark(studentId, { note: text })}
        placeholder="备注（可选）"
        aria-label={`${fullName}考勤备注`}
      />
      <Button
        variant="ghost"
        size="sm"
        disabled={!canVoid}
        className="self-start"
        onClick={() => {
          // The card closes first, so that it does not stay open beneath the dialog.
          onDone();
          openVoidDialog(row);
        }}
      >
        作废本条记录
      </Button>
    </div>
  );
}
