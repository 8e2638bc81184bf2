/*
 * Draws the seats as a grid of buttons and lets the user swap two of them. The seats, their
 * version and the conflict flag come from the page state; the pending choice is local and is
 * emptied after a swap is sent. Each swap carries the version on which it is based, so that
 * whoever handles the action can tell a stale one. The conflict notice is shown for as long as the
 * state's flag is set.
 */
import { Lock, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { ReferenceSection, TaskHead } from '../pieces.tsx';
import type { ReferenceViewProps } from '../reference-page.ts';

/** Two seats that the demonstration of a conflict swaps. */
const DEMO_SEATS = { firstSeatId: 'seat-01', secondSeatId: 'seat-03' };

/**
 * The demonstration button sends its swap with the current version minus one: at version 4 it
 * sends 3, the number an outdated page would hold.
 */
export function ReferenceSeatingView({ state, send }: ReferenceViewProps) {
  const { students, seats, seatingVersion, seatingConflict } = state;
  /** At most two, in the order in which they were chosen. */
  const [chosen, setChosen] = useState<string[]>([]);
  // Either is undefined until that many seats are chosen, which `swap` checks before it sends.
  const [firstSeatId, secondSeatId] = chosen;

  // Pressing a chosen seat releases it. A third seat starts the choice over: with A and B chosen,
  // pressing C leaves C alone.
  function choose(seatId: string) {
    if (chosen.includes(seatId)) setChosen(chosen.filter((id) => id !== seatId));
    else setChosen(chosen.length < 2 ? [...chosen, seatId] : [seatId]);
  }

  // The test also narrows both ids to strings for the action. The choice is cleared at once,
  // whatever becomes of the swap.
  function swap() {
    if (!firstSeatId || !secondSeatId) return;
    send({ type: 'SWAP_SEATS', firstSeatId, secondSeatId, expectedVersion: seatingVersion });
    setChosen([]);
  }

  return (
    <>
      <TaskHead
        kicker={null}
        title="讲台方向 ↑"
        note="选择两个座位进行交换"
        badge={<StatusBadge>版本 v{seatingVersion}</StatusBadge>}
      />
      {seatingConflict && (
        <div role="alert" className="rounded-sheet border border-warn/45 bg-warn-soft p-3 text-small">
          <p className="flex items-center gap-2 font-semibold text-warn">
            <TriangleAlert />
            座位版本已变化
          </p>
          <p className="mt-1">模拟另一位教师先保存，当前调整不会被静默覆盖。</p>
          <Button
            variant="secondary"
            size="sm"
            onClick={() => send({ type: 'DISMISS_SEATING_CONFLICT' })}
            className="mt-2"
          >
            重新加载最新版本
          </Button>
        </div>
      )}
      <ReferenceSection title="座位画布" description="带锁座位受固定规则保护">
        {/* biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form */}
        <div role="group" aria-label="座位画布" className="grid grid-cols-4 gap-2">
          {seats.map(({ id, label, studentId, fixed }) => {
            // Undefined for a seat whose `studentId` matches nobody; the button then shows the
            // texts for an empty seat. Such a seat can still be chosen unless it is fixed, so a
            // student can be swapped into it.
            const student = students.find((each) => each.id === studentId);
            return (
              <button
                key={id}
                type="button"
                disabled={fixed}
                aria-pressed={chosen.includes(id)}
                onClick={() => choose(id)}
                className="relative flex min-h-20 flex-col items-center justify-center rounded-control border border-line bg-sheet px-1 py-2 text-center transition-colors hover:bg-sunken disabled:bg-sunken disabled:text-ink-3 aria-pressed:border-primary aria-pressed:bg-primary-soft"
              >
                {fixed && <Lock aria-label="固定座位" className="absolute top-1.5 right-1.5 size-3" />}
                <span className="text-ink-3 text-note">{label}</span>
                <span className="font-semibold text-small">{student?.name ?? '空座'}</span>
                <span className="text-ink-3 text-note">{student?.group ?? '可安排'}</span>
              </button>
            );
          })}
        </div>
      </ReferenceSection>
      <div className="grid grid-cols-2 gap-2">
        <Button variant="secondary" disabled={chosen.length !== 2} onClick={swap}>
          交换座位
        </Button>
        <Button
          variant="secondary"
          onClick={() => send({ type: 'SWAP_SEATS', ...DEMO_SEATS, expectedVersion: seatingVersion - 1 })}
        >
          <TriangleAlert className="text-warn" />
          演示冲突
        </Button>
      </div>
    </>
  );
}
