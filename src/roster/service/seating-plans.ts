import { randomUUID } from 'node:crypto';
import { and, eq, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { type DocumentContext, getDocument, putDocument } from '#service/documents.ts';
import { documents } from '#service/tables.ts';
import type { SeatingPlanRecord, SeatPlanRecord } from '../contract/seating-plan.ts';

interface StoredPlan {
  id: string;
  createdAt: string;
  plan: SeatPlanRecord;
}

const SEATING_PLAN = 'SEATING_PLAN';
const placeOf = (classId: string) => ({ kind: SEATING_PLAN, scopeId: classId });

export async function getSeatingPlan(db: Db, ctx: DocumentContext, classId: string): Promise<SeatingPlanRecord> {
  const { version, body, updatedAt } = await getDocument<StoredPlan>(db, ctx, placeOf(classId));
  if (!body || !updatedAt) return { classId, version: 0, plan: null };
  return { classId, version, ...body, updatedAt: updatedAt.toISOString() };
}

export async function saveSeatingPlan(
  db: Db,
  ctx: DocumentContext,
  classId: string,
  { expectedVersion, plan }: { expectedVersion: number; plan: SeatPlanRecord },
): Promise<SeatingPlanRecord> {
  const place = placeOf(classId);
  const now = new Date().toISOString();
  const { body } = await getDocument<StoredPlan>(db, ctx, place);
  const stored = { id: body?.id ?? randomUUID(), createdAt: body?.createdAt ?? now, plan };
  const version = await putDocument(db, ctx, place, stored, expectedVersion);
  return { classId, version, ...stored, updatedAt: now, idempotentReplay: false };
}

/** Deletes the plans whose last student has been deleted: a plan without students is none. */
export const forgetEmptyPlans = (db: Db) =>
  db
    .delete(documents)
    .where(
      and(eq(documents.kind, SEATING_PLAN), sql`${documents.body} #> '{plan,generation,assignments}' = '[]'::jsonb`),
    );
