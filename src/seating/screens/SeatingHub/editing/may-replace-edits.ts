import { hasUnsavedEdits, type SeatingDraft } from '../../../model/seating-draft.ts';

/** For whatever brings another arrangement in place of the draft, but for 生成座位: that is what one presses it for. */
export const mayReplaceEdits = (draft: SeatingDraft): boolean =>
  !hasUnsavedEdits(draft) || window.confirm('手动调整还没有保存，继续会替换它们。');
