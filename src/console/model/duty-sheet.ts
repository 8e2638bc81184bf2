/*
 * Compares an uploaded spreadsheet with the roster that a mapping asks for. The checks go from the
 * whole file down to single cells, and the first that fails gives the message for the user. The
 * order matters: once more than one filled sheet is refused, the cell checks need to look at
 * `filled[0]` alone. Rows count from 0 here and from 1 in the messages.
 */
import { DUTY_WEEKDAY_LABELS } from '#class_org/model/duty/duty-layout.ts';
import type { DutyTemplateMapping } from '../contract/public-resources.ts';

/** One sheet of a spreadsheet. Only cells that hold text are there. */
export interface DutySheet {
  rows: (readonly (string | undefined)[] | undefined)[];
  isHidden: boolean;
  hasFormulas: boolean;
  hasNotes: boolean;
}

/**
 * A missing cell reads as '', and line breaks of either kind become \n, so 'a\r\nb ' equals
 * 'a\nb'.
 */
const lines = (text = '') => text.replace(/\r\n?/g, '\n').trim();

/** Why a spreadsheet is not the blank duty roster that the mapping describes, or nothing. */
export function dutySheetFault(sheets: readonly DutySheet[], { cycleDays, layout }: DutyTemplateMapping) {
  if (sheets.some(({ isHidden }) => isHidden)) return '文件含有隐藏的工作表、行或列，请取消隐藏并清理后重新上传';
  if (sheets.some(({ hasFormulas }) => hasFormulas)) return '文件含有公式，请改为普通文字后重新上传';
  if (sheets.some(({ hasNotes }) => hasNotes)) return '文件含有批注，请删除后重新上传';
  const filled = sheets.filter(({ rows }) => rows.length > 0);
  if (filled.length > 1) return '文件只能有一张填写了内容的工作表，请删除其余工作表后重新上传';

  const rows = filled[0]?.rows ?? [];
  const textAt = (row: number, column: number) => lines(rows[row]?.[column]);
  // Goes by the length of the row, so a further cell counts even when its text is blank.
  const isEndOfRow = (row: number, column: number) => (rows[row]?.length ?? 0) <= column;

  const header = ['事项', ...DUTY_WEEKDAY_LABELS.slice(0, cycleDays)];
  if (header.some((label, column) => textAt(0, column) !== label) || !isEndOfRow(0, header.length)) {
    return `工作表须从 A1 开始，首行应为“${header.join('、')}”`;
  }
  for (const [index, task] of layout.tasks.entries()) {
    const row = index + 1;
    if (textAt(row, 0) !== lines(task)) return `第 ${row + 1} 行的事项应为“${task}”，请核对顺序和文字`;
    if (!isEndOfRow(row, 1)) return `第 ${row + 1} 行已有安排，模板的安排格须留空`;
  }
  // Both rows may be left out when their text is empty. With 5 tasks 规则 is sought at row 6; if it
  // isn't there, `row` stays 6 and 备注 is sought in the same place.
  let row = layout.tasks.length + 1;
  for (const [label, text] of [
    ['规则', layout.rules],
    ['备注', layout.remarks],
  ] as const) {
    const isThere = textAt(row, 0) === label;
    if ((isThere ? textAt(row, 1) : '') !== lines(text)) return `“${label}”行的文字与填写的通用${label}不一致`;
    if (!isThere) continue;
    if (!isEndOfRow(row, 2)) return `“${label}”行只能有一格文字`;
    row += 1;
  }
  return rows.length > row ? `第 ${row + 1} 行起有多余的内容，请删除后重新上传` : undefined;
}
