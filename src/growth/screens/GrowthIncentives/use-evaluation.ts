/*
 * Keeps whom the teacher has ticked and opens the evaluation for one student or for several. A
 * press either evaluates at once or, while selecting, ticks and unticks. Ids are what is stored;
 * the students themselves are looked up in the current list at each render.
 */
import { useState } from 'react';
import { useOpening } from '#core/kit/use-opening.ts';
import { useLatest } from '#core/use-latest.ts';
import type { GrowthBalance } from '../../contract/growth-ledger.ts';

const NOBODY: ReadonlySet<string> = new Set();

/** Whom the teacher evaluates: the one that she presses, or several whom she has chosen before. */
export function useEvaluation(students: readonly GrowthBalance[]) {
  const [isSelecting, setSelecting] = useState(false);
  const [selectedIds, setSelectedIds] = useState(NOBODY);
  const evaluated = useOpening<GrowthBalance[]>();
  // An id whose student has left the list no longer counts, though it stays in `selectedIds`.
  const selected = students.filter(({ studentId }) => selectedIds.has(studentId));
  const isAllSelected = students.length > 0 && selected.length === students.length;

  const evaluate = (chosen: GrowthBalance[]) => {
    // An unknown id or an empty selection opens nothing.
    if (chosen.length > 0) evaluated.open(chosen);
  };
  const evaluateOne = (id: string) => evaluate(students.filter(({ studentId }) => studentId === id));
  function clear() {
    setSelectedIds(NOBODY);
    setSelecting(false);
  }

  return {
    isSelecting,
    startSelecting: () => setSelecting(true),
    selectedIds,
    selectedCount: selected.length,
    isAllSelected,
    clear,
    toggleAll() {
      if (isAllSelected) return clear();
      setSelecting(true);
      setSelectedIds(new Set(students.map(({ studentId }) => studentId)));
    },
    /** Always the same function, so that no other student is drawn again. */
    press: useLatest((studentId: string) => {
      if (!isSelecting) return evaluateOne(studentId);
      const next = new Set(selectedIds);
      // `delete` answers whether the id was there: if not, it is added.
      if (!next.delete(studentId)) next.add(studentId);
      setSelectedIds(next);
    }),
    evaluateOne,
    evaluateSelected() {
      // `selected` is this render's list, so clearing afterwards takes nobody from the opened
      // evaluation.
      evaluate(selected);
      clear();
    },
    evaluated,
  };
}

export type Evaluation = ReturnType<typeof useEvaluation>;
