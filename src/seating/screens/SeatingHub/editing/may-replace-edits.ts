import { losesOwnDesks } from '../../../model/functional-room.ts';
import { hasUnsavedEdits, type SeatingDraft } from '../../../model/seating-draft.ts';
import type { SeatLayout } from '../../../model/solver-records.ts';

const EDITS = '手动调整还没有保存，继续后会被替换。';
const DESKS =
  '这个版本的桌子布局与你搭建的功能室不同，继续后你的桌子布局会被替换。如需保留，请先取消，再点“返回草稿”。';
const BOTH = '手动调整还没有保存，这个版本的桌子布局也与你搭建的功能室不同，继续后两者都会被替换。';

/**
 * Asks before another arrangement replaces seats that were moved by hand; `room` is the one that comes with it, if any.
 * Only 生成座位 doesn't ask: a new arrangement is what it is pressed for.
 */
export function mayReplaceEdits(draft: SeatingDraft, room?: SeatLayout): boolean {
  const hasEdits = hasUnsavedEdits(draft);
  const losesDesks = room && draft.mode === 'function-room' && losesOwnDesks(draft.input.layout, room);
  if (!hasEdits && !losesDesks) return true;
  return window.confirm(losesDesks ? (hasEdits ? BOTH : DESKS) : EDITS);
}
