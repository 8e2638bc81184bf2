import { type PointerEvent, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { type DragPoint, usePointerDrag } from '#core/page/use-pointer-drag.ts';
import { StudentAvatar } from '#roster/parts/student-avatar/StudentAvatar.tsx';
import type { Resident } from '../../../model/dormitory/rooms.ts';

/** A room, and one of its beds when the pointer is on one. */
export interface BedTarget {
  room: string;
  bed: number | undefined;
}

export interface BedDrag {
  /** While one is dragged. */
  student: Resident | undefined;
  target: BedTarget | undefined;
  begin(event: PointerEvent, student: Resident): void;
  cancel(): void;
}

function targetAt(over: Element | null): BedTarget | undefined {
  const room = over?.closest<HTMLElement>('[data-room]')?.dataset.room;
  const bed = over?.closest<HTMLElement>('[data-bed]')?.dataset.bed;
  return room === undefined ? undefined : { room, bed: bed === undefined ? undefined : Number(bed) };
}

/** Students are dragged onto what carries `data-room` and, inside it, `data-bed`. */
export function useBedDrag(onDrop: (student: Resident, target: BedTarget) => void) {
  const [dragged, setDragged] = useState<{ student: Resident; target?: BedTarget }>();
  const place = useRef({ x: 0, y: 0 });
  const label = useRef<HTMLDivElement>(null);

  function moveLabel() {
    const { x, y } = place.current;
    if (label.current) label.current.style.translate = `${x + 12}px ${y - 18}px`;
  }

  const { begin, cancel } = usePointerDrag<Resident>(
    {
      onMove(student, { x, y, over }: DragPoint) {
        place.current = { x, y };
        moveLabel();
        const target = targetAt(over);
        setDragged((former) => {
          const isSame = former?.target?.room === target?.room && former?.target?.bed === target?.bed;
          return former && isSame ? former : { student, target };
        });
      },
      onDrop(student, { over }) {
        const target = targetAt(over);
        if (target) onDrop(student, target);
      },
      onEnd: () => setDragged(undefined),
    },
    { isOnPage: true },
  );

  const drag: BedDrag = { student: dragged?.student, target: dragged?.target, begin, cancel };
  const dragLabel =
    dragged &&
    createPortal(
      <div
        ref={(element) => {
          label.current = element;
          moveLabel();
        }}
        aria-hidden="true"
        className="pointer-events-none fixed top-0 left-0 z-60 flex h-9 items-center gap-2 rounded-control border border-primary bg-raised pr-3 pl-1.5 text-body text-ink shadow-pop"
      >
        <StudentAvatar
          studentId={dragged.student.id}
          studentName={dragged.student.fullName}
          gender={dragged.student.gender}
          className="size-6"
        />
        {dragged.student.fullName}
      </div>,
      document.body,
    );
  return { drag, dragLabel };
}
