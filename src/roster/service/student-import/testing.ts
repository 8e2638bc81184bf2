import type { BuiltTeacher } from '#core/service/testing.ts';
import type { Db } from '#service/database/db.ts';
import { importTasks } from './tables.ts';

/** A precheck that waits for its commit. */
export async function buildImportTask(db: Db, classId: string, { userId }: BuiltTeacher): Promise<string> {
  const [task] = await db
    .insert(importTasks)
    .values({ classId, userId, templateVersion: '', sourceFingerprint: '' })
    .returning();
  return task?.id as string;
}
