import * as z from 'zod/mini';
import type { Db } from '#service/database/db.ts';
import { getDocument, putDocument } from '#service/documents.ts';
import { fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import {
  type AutoPhotoSchedule,
  type AutoPhotoScheduleDraft,
  autoPhotoModes,
  type QuietSchedule,
  type QuietScheduleDraft,
} from '../../contract/schedules.ts';
import { validateAutoPhotoSchedule, validateQuietSchedule } from '../../model/schedules.ts';

const LONGEST_DOMAIN = 253;
const MOST_DOMAINS = 500;
const MOST_PHOTOS = 100;

const minuteOfDay = z.int().check(z.minimum(0), z.maximum(1439));
const photos = z.int().check(z.minimum(1), z.maximum(MOST_PHOTOS));
const span = {
  enabled: z.boolean(),
  weekdays: z.array(z.int().check(z.minimum(1), z.maximum(7))).check(z.maxLength(7)),
  startMinute: minuteOfDay,
  endMinute: minuteOfDay,
};

export const quietScheduleBody = z.object(span);
export const autoPhotoScheduleBody = z.object({
  ...span,
  mode: z.enum(autoPhotoModes),
  lockEnabled: z.boolean(),
  entertainmentDomains: z.array(z.string().check(z.maxLength(LONGEST_DOMAIN))).check(z.maxLength(MOST_DOMAINS)),
  minCount: photos,
  maxCount: photos,
});

export const QUIET_SCHEDULE = 'DISPLAY_QUIET_SCHEDULE';
const AUTO_PHOTO_SCHEDULE = 'DISPLAY_AUTO_PHOTO_SCHEDULE';

/** Null before it was first saved. */
async function readSchedule<Draft extends object>(db: Db, ctx: AccountContext, kind: string, classId: string) {
  const { version, body, updatedAt } = await getDocument<Draft>(db, ctx, { kind, scopeId: classId });
  return body && { ...body, version, updatedAt: updatedAt?.toISOString() ?? null };
}

export const readQuietSchedule = (db: Db, ctx: AccountContext, classId: string): Promise<QuietSchedule | null> =>
  readSchedule<QuietScheduleDraft>(db, ctx, QUIET_SCHEDULE, classId);

export const readAutoPhotoSchedule = (
  db: Db,
  ctx: AccountContext,
  classId: string,
): Promise<AutoPhotoSchedule | null> => readSchedule<AutoPhotoScheduleDraft>(db, ctx, AUTO_PHOTO_SCHEDULE, classId);

export async function saveQuietSchedule(db: Db, ctx: AccountContext, classId: string, schedule: QuietScheduleDraft) {
  const refusal = validateQuietSchedule(schedule);
  if (refusal) fail(400, 'INVALID_INPUT', refusal);
  await putDocument(db, ctx, { kind: QUIET_SCHEDULE, scopeId: classId }, schedule);
  return readQuietSchedule(db, ctx, classId);
}

export async function saveAutoPhotoSchedule(
  db: Db,
  ctx: AccountContext,
  classId: string,
  schedule: AutoPhotoScheduleDraft,
) {
  const refusal = validateAutoPhotoSchedule(schedule);
  if (refusal) fail(400, 'INVALID_INPUT', refusal);
  await putDocument(db, ctx, { kind: AUTO_PHOTO_SCHEDULE, scopeId: classId }, schedule);
  return readAutoPhotoSchedule(db, ctx, classId);
}
