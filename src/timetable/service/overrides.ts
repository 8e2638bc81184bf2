import type { Db } from '#service/database/db.ts';
import { type DocumentContext, listDocuments, putDocument } from '#service/documents.ts';
import type { DateOverride, DateOverrideInput } from '../contract.ts';

const KIND = 'TIMETABLE_OVERRIDES';

/** The moved days of a school, then those of the classes named. */
export async function listOverrides(db: Db, accountId: string, classIds: readonly string[]): Promise<DateOverride[]> {
  const stored = await listDocuments<DateOverrideInput[]>(db, accountId, KIND, [accountId, ...classIds]);
  return [null, ...classIds].flatMap((classGroupId) => {
    const scopeId = classGroupId ?? accountId;
    return (stored.get(scopeId) ?? []).map((override) => ({
      ...override,
      id: `${scopeId}:${override.date}`,
      classGroupId,
    }));
  });
}

/** Replaces those of the whole school, or of one class. Of two for one date the later counts. */
export async function saveOverrides(
  db: Db,
  ctx: DocumentContext,
  classId: string | null,
  overrides: readonly DateOverrideInput[],
): Promise<DateOverride[]> {
  const byDate = new Map(overrides.map((override) => [override.date, override]));
  const sorted = [...byDate.values()].sort((a, b) => (a.date < b.date ? -1 : 1));
  await putDocument(db, ctx, { kind: KIND, scopeId: classId ?? ctx.account.id }, sorted);
  const saved = await listOverrides(db, ctx.account.id, classId ? [classId] : []);
  return saved.filter(({ classGroupId }) => classGroupId === classId);
}
