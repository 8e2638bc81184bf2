import { TriangleAlert } from 'lucide-react';
import { classNames } from '#core/kit/class-names.ts';
import { isEditable } from '../../../model/seating-draft.ts';
import { KEYBOARD_HELP_ID } from '../chart/seat-canvas.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

/** What came of the last move, or else how to make one. Its place is kept, so no message moves the chart. */
export function HelpLine({ isPublic = false, className }: { isPublic?: boolean; className?: string }) {
  const { draft } = useSeatingWorkbench();
  const { adjustment, selection, deskMessage } = draft;
  const canEdit = isEditable(draft);
  const movesDesks = draft.mode === 'function-room' && draft.deskEditMode;
  const isCollecting = selection.mode !== null || selection.seatIds.length > 0;
  const help = movesDesks
    ? deskMessage
    : isCollecting
      ? `已选 ${selection.seatIds.length} 人 · 框选或点选增加学生，拖动高亮学生整体换座；Esc 退出。`
      : '直接拖动学生换座，或依次点选两个座位；空座可移入。Tab + 回车也可操作，Esc 取消。';
  const text = adjustment ? (isPublic && adjustment.discreet) || adjustment.text : canEdit ? help : '';
  const isRefusal = adjustment?.isRefusal;
  return (
    <p
      id={canEdit ? KEYBOARD_HELP_ID : undefined}
      role="status"
      className={classNames('flex min-w-0 items-start gap-1.5 text-small', isRefusal && 'text-warn', className)}
    >
      {isRefusal && <TriangleAlert aria-hidden className="mt-0.5" />}
      {text}
    </p>
  );
}
