import { registerTeacher } from '#core/service/registration.ts';
import { consoleMembers } from '#core/service/tables.ts';
import type { Db } from '#service/database/db.ts';

const operators = [
  { displayName: '宋嘉禾', phone: '13800000011', role: 'operator' },
  { displayName: '顾言', phone: '13800000012', role: 'viewer' },
] as const;

/** Beside the administrator: who cares for teachers and documents, and who looks at figures. */
export async function sampleOperators(db: Db) {
  for (const { displayName, phone, role } of operators) {
    const identity = { kind: 'PHONE', subject: phone };
    const { userId } = await registerTeacher(db, { displayName, identity, method: 'PHONE' });
    await db.insert(consoleMembers).values({ userId, role });
  }
}
