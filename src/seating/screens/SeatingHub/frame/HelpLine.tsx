/*
 * Picks the one line of text under which the teacher works: the message of the last adjustment if
 * there is one, otherwise a hint that fits the mode and the selection. When a refusal appears
 * while the line is out of sight, the same text is shown a second time, floating at the bottom of
 * the window.
 */
import { TriangleAlert } from 'lucide-react';
import { useLayoutEffect, useRef, useState } from 'react';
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
  // An adjustment is shown even while the draft cannot be edited; only the hint depends on that.
  // In public its `discreet` wording goes first, and the full text is used when there is none.
  const text = adjustment ? (isPublic && adjustment.discreet) || adjustment.text : canEdit ? help : '';
  const isRefusal = adjustment?.isRefusal;

  // Whoever works on the back rows has scrolled it away. Why nothing happened she reads all the same.
  const line = useRef<HTMLParagraphElement>(null);
  const [isHidden, setHidden] = useState(false);
  // Measured before the browser paints, so the floating copy appears together with the message.
  // The effect depends on the adjustment object, so a second refusal with the same words is
  // measured again, whereas scrolling alone is not.
  useLayoutEffect(() => {
    setHidden(Boolean(adjustment?.isRefusal) && line.current !== null && !isInSight(line.current));
  }, [adjustment]);

  // The floating copy is hidden from screen readers, because the status line already announces the
  // same text.
  return (
    <>
      <p
        ref={line}
        id={canEdit ? KEYBOARD_HELP_ID : undefined}
        role="status"
        className={classNames('flex min-w-0 items-start gap-1.5 text-small', isRefusal && 'text-warn', className)}
      >
        {isRefusal && <TriangleAlert aria-hidden className="mt-0.5" />}
        {text}
      </p>
      {isHidden && (
        <div
          aria-hidden
          className="pointer-events-none fixed inset-x-0 bottom-6 z-30 flex justify-center px-4 max-md:bottom-24 print:hidden"
        >
          <p className="flex items-start gap-1.5 rounded-pop border border-line bg-raised px-4 py-2.5 text-small text-warn shadow-pop">
            <TriangleAlert className="mt-0.5" />
            {text}
          </p>
        </div>
      )}
    </>
  );
}

/**
 * Asks what is drawn one pixel inside the left edge at half height, so a line covered by something
 * else counts as hidden too. Outside the window `elementFromPoint` gives null, and
 * `contains(null)` is false.
 */
function isInSight(line: HTMLElement): boolean {
  const { left, top, height } = line.getBoundingClientRect();
  return line.contains(document.elementFromPoint(left + 1, top + height / 2));
}
