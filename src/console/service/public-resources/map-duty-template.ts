/*
 * Records on the revision being edited which uploaded spreadsheet is the blank duty table and how
 * it is laid out. A given mapping is tidied and compared with the sheets of the file before it is
 * stored. That slow part lies between two short transactions, so neither stays open while a
 * spreadsheet is read.
 */
import { join } from 'node:path';
import { XLSX } from '#core/files/office-types.ts';
import type { Db } from '#service/database/db.ts';
import { transaction } from '#service/database/transaction.ts';
import { conflict } from '#service/fail.ts';
import type { DutyTemplateMapping } from '../../contract/public-resources.ts';
import { dutySheetFault } from '../../model/duty-sheet.ts';
import { readSheets } from './document-thread.ts';
import { readResource } from './read-resources.ts';
import { holdFor, type KnownResource, takeStep } from './take-step.ts';

/** Keeps what describes a blank table, if that is so; without both nothing describes one any more. */
export async function mapDutyTemplate(
  db: Db,
  filesFolder: string,
  resource: KnownResource,
  { fileId, mapping: given }: { fileId: string | null; mapping: DutyTemplateMapping | null },
) {
  // What this holds ends with its transaction, so the last step goes through `takeStep` with the
  // same expected version.
  await transaction(db, (tx) => holdFor(tx, 'EDIT', resource));
  const mapping = given && tidy(given);
  if (mapping) {
    const { files } = await readResource(db, resource.id);
    const isTable = files.some(({ id, kind, mimeType }) => id === fileId && kind === 'ORIGINAL' && mimeType === XLSX);
    if (!fileId || !isTable) return conflict('请选择本版本已上传的 XLSX 原件');
    const fault = dutySheetFault(await readSheets(join(filesFolder, fileId)), mapping);
    if (fault) conflict(fault);
  }
  // Without a mapping both become null, even if a fileId was sent.
  const change = { toolTemplate: mapping, toolTemplateFileId: mapping && fileId };
  await transaction(db, (tx) => takeStep(tx, 'EDIT', resource, change));
}

/** Notes to tasks that are gone go with them. */
function tidy({ layout, ...mapping }: DutyTemplateMapping): DutyTemplateMapping {
  // Trimming comes before the Set, so 'A' and 'A ' count as one task; the first order is kept.
  const tasks = [...new Set(layout.tasks.map((task) => task.trim()))];
  const cellNotes = layout.cellNotes.filter(({ task }) => tasks.includes(task));
  return { ...mapping, layout: { tasks, rules: layout.rules.trim(), remarks: layout.remarks.trim(), cellNotes } };
}
