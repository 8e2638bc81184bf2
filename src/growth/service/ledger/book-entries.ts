import { randomUUID } from 'node:crypto';
import { and, inArray } from 'drizzle-orm';
import { isInClass } from '#roster/service/in-class.ts';
import { classMemberships } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import type { GrowthDimensionKey } from '../../model/growth-dimensions.ts';
import { growthLedger } from '../tables.ts';

type Entry = typeof growthLedger.$inferInsert;

/** What a student gets, and for what. `ruleName` stands in the ledger, with a rule or without. */
export interface Booking
  extends Pick<Entry, 'ruleId' | 'ruleName' | 'targetMode' | 'targetReference' | 'reason' | 'occurredAt'> {
  classId: string;
  studentIds: string[];
  dimensionKey: GrowthDimensionKey;
  growthValueDelta: number;
  /** In 星粒. */
  beanDelta: number;
}

/** Books the same for each of these students who is still in the class, and answers how many they are. */
export async function bookEntries(db: Db, { user }: { user: { id: number } }, { studentIds, ...booking }: Booking) {
  const members = await db
    .select({ studentId: classMemberships.studentId })
    .from(classMemberships)
    .where(and(isInClass(booking.classId), inArray(classMemberships.studentId, studentIds)));
  const entry = { ...booking, batchId: randomUUID(), createdBy: user.id };
  if (members.length > 0) await db.insert(growthLedger).values(members.map((member) => ({ ...entry, ...member })));
  return members.length;
}
