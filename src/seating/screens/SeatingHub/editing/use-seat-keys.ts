import { useEffect } from 'react';
import { isComposing } from '#core/kit/is-composing.ts';
import { useLatest } from '#core/use-latest.ts';
import { isEditableTarget } from './is-editable-target.ts';
import { useSeatMoves } from './use-seat-moves.ts';

/** Escape lets go of what is selected, Ctrl+Z takes back the last move. While a dialog is open or a word is composed they mean something else. */
export function useSeatKeys(): void {
  const { clearSelection, undo } = useSeatMoves();
  const press = useLatest((event: KeyboardEvent) => {
    if (isComposing(event) || event.defaultPrevented || document.querySelector('[role=dialog], [role=menu]')) return;
    if (event.key === 'Escape') clearSelection();
    const isUndo =
      (event.ctrlKey || event.metaKey) && !event.altKey && !event.shiftKey && event.key.toLowerCase() === 'z';
    if (!isUndo || isEditableTarget(event.target)) return;
    if (undo()) event.preventDefault();
  });
  useEffect(() => {
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, [press]);
}
