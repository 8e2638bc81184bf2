import { normalizeHeader, normalizeHeaders } from './cell-text.ts';
import { detectHeaderRow } from './header-row.ts';
import { IMPORT_FIELD_SYNONYMS } from './import-fields.ts';
import type { TextRow } from './tabular-sheet.ts';

const NAME_FORMS = new Set(normalizeHeaders(IMPORT_FIELD_SYNONYMS.fullName));

/** Where a row of the joined list comes from. */
interface RowOrigin {
  row: number;
  firstColumn: number;
}

/**
 * Printed lists often stand in two or three blocks beside each other, each with its header. This is one list of them,
 * block after block; null when there is only one.
 */
export function joinBlocks(rows: readonly TextRow[]): { rows: TextRow[]; origins: RowOrigin[]; blocks: number } | null {
  const headerIndex = detectHeaderRow(rows);
  const header = Array.from(rows[headerIndex] ?? [], (cell) => normalizeHeader(cell ?? ''));
  const blocks = header.filter((form) => NAME_FORMS.has(form)).length;
  const first = header.find(Boolean);
  const starts = header.flatMap((form, column) => (form === first ? column : []));
  if (blocks < 2 || starts.length !== blocks) return null;

  const ends = [...starts.slice(1), Number.POSITIVE_INFINITY];
  const names = starts.map((start, block) => header.slice(start, ends[block]).filter(Boolean));
  const shared = Math.min(...names.map(({ length }) => length));
  // 姓名 性别 姓名 电话 are a child and a parent.
  if (shared < 2 || new Set(names.map((ofBlock) => ofBlock.slice(0, shared).join())).size > 1) return null;

  const joined: TextRow[] = [];
  const origins: RowOrigin[] = [];
  starts.forEach((firstColumn, block) => {
    rows.forEach((row, index) => {
      const cells = row.slice(firstColumn, ends[block]);
      const isWanted = index > headerIndex || (index === headerIndex && block === 0);
      if (!isWanted || !cells.some((cell) => cell?.trim())) return;
      joined.push(cells);
      origins.push({ row: index, firstColumn });
    });
  });
  return { rows: joined, origins, blocks };
}
