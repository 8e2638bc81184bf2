import { rebuildDraftInput, refused, type SeatingDraft } from '../../../model/seating-draft.ts';
import type { InputRebuildOptions } from '../../../model/solver-input.ts';
import { useGeneration } from '../page/use-generation.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { mayReplaceEdits } from './may-replace-edits.ts';

interface Change {
  /** What the page remembers anew. */
  settings?: Partial<SeatingDraft>;
  /** What the solver is given anew, besides rules and locks. */
  input?: InputRebuildOptions;
}

/** Changes of rules and room, each in one of two ways. False when nothing was changed. */
export function useDraftChanges() {
  const { latest, take } = useSeatingWorkbench();
  const { applyInput } = useGeneration();

  function change({ settings = {}, input }: Change, how: Parameters<typeof applyInput>[1]): boolean {
    try {
      const rebuilt = rebuildDraftInput({ ...latest(), ...settings }, input);
      take((draft) => ({ ...draft, ...settings }));
      applyInput(rebuilt, how);
      return true;
    } catch {
      take(refused('按这项修改无法排座，设置没有改变。请换一个值再试。'));
      return false;
    }
  }

  return {
    /** The arrangement stays. Until the change is taken back only a new one can be saved. */
    recordChange: (wanted: Change, { keepUndo = false } = {}) => change(wanted, { regenerate: false, keepUndo }),
    /** A new arrangement comes at once, if the teacher lets go of what she moved by hand. */
    rearrangeWith: (wanted: Change, { count = 1 } = {}) =>
      mayReplaceEdits(latest()) && change(wanted, { regenerate: true, count }),
  };
}
