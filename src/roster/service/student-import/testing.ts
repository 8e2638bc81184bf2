/*
 * Stores an import task of the given teacher for tests, with the transfer policy and the commit
 * time left unset.
 */
import type { BuiltTeacher } from '#core/service/testing.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { importTasks } from './tables.ts';

/** A precheck that waits for its commit. */
export async function buildImportTask(db: Db, classId: string, { userId }: BuiltTeacher): Promise<string> {
  return insertRow(db, importTasks, { classId, userId, templateVersion: '', sourceFingerprint: '' });
}
