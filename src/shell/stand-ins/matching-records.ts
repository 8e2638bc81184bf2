/*
 * Filters sample records by a typed text, ignoring case and outer blanks; an empty query keeps
 * them all.
 */
import type { PreviewRecord } from './preview-fixtures.ts';

export function matchingRecords(records: readonly PreviewRecord[], query: string): readonly PreviewRecord[] {
  const wanted = query.trim().toLocaleLowerCase('zh-CN');
  // Joined with blanks, so a query may run from the title into the meta text.
  return records.filter(({ title, meta, status }) =>
    `${title} ${meta} ${status}`.toLocaleLowerCase('zh-CN').includes(wanted),
  );
}
