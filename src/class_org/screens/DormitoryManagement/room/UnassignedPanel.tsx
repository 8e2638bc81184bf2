/*
 * Lists the students without a room as buttons that can be clicked or dragged. The list is derived
 * from the residents on each render, so a student leaves it as soon as the dormitory data gives
 * them a room. A click goes to `onChoose`, while a press on the pointer starts the shared drag
 * with the same student.
 */
import { classNames } from '#core/kit/class-names.ts';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StudentAvatar } from '#roster/parts/student-avatar/StudentAvatar.tsx';
import type { Resident } from '../../../model/dormitory/rooms.ts';
import type { Dormitory } from '../use-dormitory.ts';
import type { BedDrag } from './use-bed-drag.tsx';

export function UnassignedPanel({
  dormitory: { residents, isBusy, isComplete },
  drag,
  onChoose,
  className,
}: {
  dormitory: Dormitory;
  drag: BedDrag;
  /**
   * The way without dragging; it also works from the keyboard, because the entries are real
   * buttons.
   */
  onChoose: (student: Resident) => void;
  className?: string;
}) {
  // Tests for null exactly, so an empty string would count as a room. Who doesn't board is listed
  // as well, just without the warning colour.
  const unassigned = residents.filter(({ dormitory }) => dormitory === null);
  // An empty list proves little until `isComplete` is true, so before that the panel shows its
  // head alone. Afterwards the number of residents decides between everybody being placed and a
  // class without students. The count in the head is false for an empty list, never "0 人".
  return (
    <Sheet aria-label="待安排学生" className={className}>
      <SheetHead
        title="待安排学生"
        count={unassigned.length > 0 && `${unassigned.length} 人`}
        description="拖到房间可调宿，拖到床位可换床或安排。"
      />
      {unassigned.length > 0 && (
        <SheetPart className="flex max-h-72 flex-wrap gap-2 overflow-y-auto">
          {unassigned.map((student) => (
            <button
              key={student.id}
              type="button"
              disabled={isBusy}
              onClick={() => onChoose(student)}
              onPointerDown={(event) => drag.begin(event, student)}
              className={classNames(
                'flex h-control select-none items-center gap-2 rounded-control border pr-3 pl-1.5 text-body text-ink transition-colors [-webkit-touch-callout:none]',
                'disabled:border-line disabled:bg-sunken disabled:text-ink-3',
                // Only who boards lacks a bed.
                student.residencyType === 'BOARDING'
                  ? 'border-warn/45 bg-warn-soft hover:border-warn'
                  : 'border-line-strong hover:bg-sunken',
              )}
            >
              <StudentAvatar
                studentId={student.id}
                studentName={student.fullName}
                gender={student.gender}
                className="size-6"
              />
              {student.fullName}
            </button>
          ))}
        </SheetPart>
      )}
      {unassigned.length === 0 && isComplete && (
        <SheetPart className="text-ink-3 text-small">
          {residents.length > 0 ? '全部学生已安排宿舍' : '当前班级暂无学生'}
        </SheetPart>
      )}
    </Sheet>
  );
}
