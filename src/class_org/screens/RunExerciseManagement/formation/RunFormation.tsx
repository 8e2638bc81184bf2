/*
 * Lays the class out as a grid of running places and lets the user rearrange it. The order lives
 * in the settings; the grid is derived from it, the students and the number of columns on each
 * render. Arranging replaces the whole order, while pressing two students swaps them in it. The
 * only local state is the student pressed first.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import {
  arrangeRunFormation,
  fillFormationGrid,
  resolveFormationOrder,
  swapFormationPositions,
} from '../../../model/run-exercise/run-formation.ts';
import { runRollLabels } from '../../../model/run-exercise/run-records.ts';
import { type RunArrangement, runArrangements, runLeaderLabels } from '../../../model/run-exercise/run-settings.ts';
import type { RunExercise } from '../use-run-exercise.ts';

const arrangementLabels: Record<RunArrangement, string> = {
  STUDENT_NO: '按学号排列',
  NAME: '按姓名排列',
  RANDOM: '随机排列',
};

/** Where everybody runs. Two students who are pressed change places. */
export function RunFormation({ run }: { run: RunExercise }) {
  const { students, settings, day, changeSettings } = run;
  /** The student who was pressed first. */
  const [pickedId, setPickedId] = useState<string | null>(null);
  const { columns, leaders } = settings;
  const places = fillFormationGrid(resolveFormationOrder(students, settings.order), columns);

  // The arranged order is stored and not just the kind of arrangement, so a random order stays put
  // between renders and later swaps can build on it. The pick is dropped because it belonged to
  // the former layout.
  function arrange(arrangement: RunArrangement) {
    changeSettings(() => ({ arrangement, order: arrangeRunFormation(students, arrangement) }));
    setPickedId(null);
  }

  // With nothing picked, pressing A picks A. Pressing B next swaps A and B and clears the pick,
  // whereas pressing A again clears it without a swap.
  function press(id: string) {
    if (pickedId && pickedId !== id) {
      // Swaps in the order handed to the updater, not in the one this render was drawn from.
      changeSettings(({ order }) => ({ order: swapFormationPositions(order, pickedId, id) }));
    }
    setPickedId(pickedId ? null : id);
  }

  function place(id: string | null, index: number) {
    const student = students.find((one) => one.id === id);
    // Covers both a null id, which is a place nobody fills, and an id that matches no student of
    // the roster. The index serves as key here since there may be several such places.
    if (!student) {
      return (
        <button key={index} type="button" disabled className={`${cell} border-dashed text-ink-3`}>
          空位
        </button>
      );
    }
    const leader = leaders.find(({ studentId }) => studentId === id);
    // The mark is that of the day chosen for the roll, which need not be today.
    const mark = day.shown.attendance[student.id];
    // A missing leader role or mark stays in the list as undefined and becomes empty text in the
    // label. The label also names PRESENT, which the visible text leaves out.
    const facts = [leader && runLeaderLabels[leader.role], mark && runRollLabels[mark]];
    return (
      <button
        key={id}
        type="button"
        aria-pressed={id === pickedId}
        aria-label={student.fullName + facts.map((fact) => (fact ? `（${fact}）` : '')).join('')}
        onClick={() => press(student.id)}
        className={`${cell} bg-sheet transition-colors hover:bg-sunken aria-pressed:border-primary aria-pressed:bg-primary-soft`}
      >
        <span className="kit-name font-semibold text-ink">{student.fullName}</span>
        {leader && <span className="text-note text-primary">{runLeaderLabels[leader.role]}</span>}
        {mark && mark !== 'PRESENT' && <span className="text-note text-warn">{runRollLabels[mark]}</span>}
      </button>
    );
  }

  return (
    <Sheet aria-label="方阵编排">
      <SheetHead title="方阵编排" description={`点击两名学生交换位置；每排 ${columns} 人`}>
        {runArrangements.map((arrangement) => (
          <Button key={arrangement} variant="secondary" onClick={() => arrange(arrangement)}>
            {arrangementLabels[arrangement]}
          </Button>
        ))}
      </SheetHead>
      <div className="kit-scroller overflow-x-auto border-line border-t px-5 py-4 max-md:px-4">
        <div
          className="mx-auto grid max-w-max gap-1"
          style={{ gridTemplateColumns: `repeat(${columns}, minmax(4.5rem, 7rem))` }}
        >
          {places.map(place)}
        </div>
      </div>
    </Sheet>
  );
}

/**
 * Declared below the component that uses it, which works because it is read only on rendering,
 * after the module has been evaluated.
 */
const cell = 'flex min-h-14 flex-col items-center justify-center rounded-control border border-line-strong px-1 py-1.5';
