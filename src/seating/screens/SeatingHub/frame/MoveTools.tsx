/*
 * Draws the toolbar for adjusting seats by hand: the way of selecting, locking, cancelling,
 * undoing and rearranging a selection. Its state is derived from the draft's selection and the
 * shown plan, and each button calls a move from `useSeatMoves`. Buttons that do not apply are
 * mostly disabled, but the way of selecting and the partial rearrangement are left out of a
 * function room.
 */
import { Lock, LockOpen, Shuffle, Undo2, X } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Segmented } from '#core/kit/Segmented.tsx';
import { isEditable } from '../../../model/seating-draft.ts';
import { useSeatMoves } from '../editing/use-seat-moves.ts';
import { useShownPlan } from '../page/use-shown-plan.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

const WAYS = [
  { value: 'one', label: '单人换座' },
  { value: 'several', label: '框选多人' },
] as const;

/** Moving students by hand. The tools stay in their place while something is worked out. */
export function MoveTools() {
  const { draft } = useSeatingWorkbench();
  const { result } = useShownPlan();
  const moves = useSeatMoves();
  const { source, line, seatIds, mode } = draft.selection;
  const canEdit = isEditable(draft);
  // Seats may be selected without the mode being set, so either one switches the control to
  // several. Choosing the single way clears the selection, or the control would stay where it is.
  const isCollecting = mode !== null || seatIds.length > 0;
  // The picked student goes first, then a box holding exactly one seat. With two or more seats
  // boxed and no one picked there is no single student, so the lock is disabled.
  const chosenId = source?.seatId ?? (seatIds.length === 1 ? seatIds[0] : undefined);
  // Looked up in the shown plan, so a free seat finds nothing and cannot be locked here.
  const chosen = result?.assignments.find(({ seatId }) => seatId === chosenId);
  const isClassroom = draft.mode !== 'function-room';

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form
    <div role="group" aria-label="微调操作" className="flex min-w-0 items-center gap-1 max-md:gap-0">
      {isClassroom && (
        <Segmented
          options={WAYS}
          value={isCollecting ? 'several' : 'one'}
          onChange={(way) => (way === 'several' ? moves.collectStudents() : moves.clearSelection())}
          ariaLabel="换座方式"
          className="mr-1"
        />
      )}
      <Tool
        icon={chosen?.locked ? <LockOpen /> : <Lock />}
        title="先选中一名学生，再锁定或解除锁定"
        disabled={!canEdit || !chosen}
        onClick={() => chosen && moves.toggleLock(chosen.seatId)}
      >
        {chosen?.locked ? '解除锁定' : '锁定位置'}
      </Tool>
      <Tool icon={<X />} disabled={!source && !line && !isCollecting} onClick={moves.clearSelection}>
        取消选择
      </Tool>
      <Tool
        icon={<Undo2 />}
        title="撤销上次调整（Ctrl+Z / Cmd+Z）"
        aria-keyshortcuts="Control+Z Meta+Z"
        disabled={!canEdit || draft.undoStack.length === 0}
        onClick={moves.undo}
      >
        撤销
      </Tool>
      {isClassroom && seatIds.length > 0 && (
        <Tool icon={<Shuffle />} isShort disabled={!canEdit} onClick={moves.rearrangeSelection}>
          局部重排所选
        </Tool>
      )}
    </div>
  );
}

/** On phones only its icon, a short one also beside the side column. */
function Tool({
  icon,
  isShort = false,
  children,
  ...rest
}: ComponentProps<typeof Button> & { icon: ReactNode; isShort?: boolean; children: string }) {
  // `rest` is spread last, so a `className` passed in replaces these classes instead of adding to
  // them. Where only the icon is visible, the label stays available to screen readers, and the
  // button keeps its name.
  return (
    <Button
      variant="ghost"
      data-tooltip={isShort ? children : undefined}
      className={classNames(
        'max-md:w-10 max-md:px-0 md:@max-[44rem]:px-2',
        isShort && '@max-[44rem]:w-9 @max-[44rem]:px-0',
      )}
      {...rest}
    >
      {icon}
      <span className={classNames('max-md:sr-only', isShort && '@max-[44rem]:sr-only')}>{children}</span>
    </Button>
  );
}
