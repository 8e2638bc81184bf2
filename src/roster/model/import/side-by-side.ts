import { normalizeHeader, normalizeHeaders } from './cell-text.ts';
import { IMPORT_FIELD_SYNONYMS } from './import-fields.ts';
import { isInSubject, isScoreWord } from './subject-headers.ts';
import type { TextRow } from './tabular-sheet.ts';

const NAME_FORMS = new Set(normalizeHeaders(IMPORT_FIELD_SYNONYMS.fullName));
const NUMBER_FORMS = new Set(normalizeHeaders(IMPORT_FIELD_SYNONYMS.studentNo));
const isKey = (form: string) => NAME_FORMS.has(form) || NUMBER_FORMS.has(form);

/** A row of the joined list, and where it begins in the sheet. */
interface ListRow {
  cells: string[];
  row: number;
  firstColumn: number;
}

interface Block {
  firstColumn: number;
  end: number;
  /** Its columns: blocks with the same ones list different children. */
  layout: string;
  /** The column of the joined list for each of its own. */
  targets: number[];
}

/** The blocks that a printed list stands in, each with its header; null when there is only one. */
function findBlocks(names: readonly string[]): { names: string[]; blocks: Block[] } | null {
  const forms = names.map(normalizeHeader);
  const count = forms.filter((form) => NAME_FORMS.has(form)).length;
  // A column that counts the rows of the sheet belongs to no block.
  const isRowCount = (form: string) => form === '序号' && forms.indexOf(form) === forms.lastIndexOf(form);
  const first = forms.find((form) => form && !isRowCount(form));
  const starts = forms.flatMap((form, column) => (form === first ? column : []));
  if (count < 2 || starts.length !== count) return null;

  const formsOf = starts.map((start, block) => forms.slice(start, starts[block + 1]));
  const named = formsOf.map((block) => block.filter(Boolean));
  const shared = Math.min(...named.map(({ length }) => length));
  const isRepeated = new Set(named.map((block) => block.slice(0, shared).join())).size === 1;
  // 姓名 性别 姓名 电话 are a child and a parent; 学号 姓名 语文 学号 姓名 数学 is a class printed twice.
  const isOfChildren = named.every(
    (block) =>
      block.some((form) => NUMBER_FORMS.has(form)) ||
      block.every((form) => isInSubject(form) || isScoreWord(form) || named.every((other) => other.includes(form))),
  );
  if (shared < 2 || !(isRepeated || isOfChildren)) return null;

  const joined = names.slice(starts[0], starts[1]);
  const joinedForms = formsOf[0] ?? [];
  const blocks = starts.map((firstColumn, block) => {
    const targets = (formsOf[block] ?? []).map((form, column) => {
      if (joinedForms[column] === form) return column;
      const known = form ? joinedForms.indexOf(form) : -1;
      if (known >= 0) return known;
      joined.push(names[firstColumn + column] ?? '');
      return joinedForms.push(form) - 1;
    });
    const layout = isRepeated ? '' : (named[block]?.join() ?? '');
    return { firstColumn, end: starts[block + 1] ?? Number.POSITIVE_INFINITY, layout, targets };
  });
  return { names: joined, blocks };
}

/**
 * The one list that the rows below a header hold, block after block. A child whom two blocks list with different
 * columns, as a class printed under 语文 and again under 数学, becomes one row.
 */
export function joinBlocks(
  header: readonly string[],
  rows: readonly TextRow[],
  from: number,
): { names: string[]; rows: ListRow[] } | null {
  const found = findBlocks(header);
  if (!found) return null;
  const { names, blocks } = found;
  const keys = names.flatMap((name, column) => (isKey(normalizeHeader(name)) ? column : []));
  const list: ListRow[] = [];
  /** By name, the children found so far, with the layouts that have listed them. */
  const children = new Map<string, { entry: ListRow; layouts: Set<string> }[]>();

  for (const { firstColumn, end, layout, targets } of blocks) {
    for (const [index, row] of rows.entries()) {
      const cells: string[] = [];
      row.slice(firstColumn, end).forEach((cell, column) => {
        // Further columns of the last block are those that nobody named.
        if (cell?.trim()) cells[targets[column] ?? names.length + column - targets.length] = cell;
      });
      if (index < from || cells.length === 0) continue;
      const child =
        layout &&
        keys
          .map((column) => normalizeHeader(cells[column] ?? ''))
          .join(' ')
          .trim();
      const listed = (child && children.get(child)) || [];
      const known = listed.find(({ layouts }) => !layouts.has(layout));
      if (known) {
        known.layouts.add(layout);
        cells.forEach((cell, column) => {
          known.entry.cells[column] ||= cell;
        });
        continue;
      }
      const entry = { cells, row: index, firstColumn };
      list.push(entry);
      listed.push({ entry, layouts: new Set([layout]) });
      if (child) children.set(child, listed);
    }
  }
  return { names, rows: list };
}
