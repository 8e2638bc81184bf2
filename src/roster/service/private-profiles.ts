/*
 * Keeps what teachers have observed of a student as one versioned document, and opens it only
 * against a grant that lasts a few minutes. An unlocking function issues the grant for one student
 * or one class and audits the purpose. The reading or saving function called next must be given
 * its token, and demandGrant checks it before anything is read. Saving merges new observations
 * into the stored ones. For seating, the documents of a whole class are read at once and cut down
 * to bare values. The summary needs no grant, as it tells only a count and a date.
 */
import { createHash } from 'node:crypto';
import { and, eq, inArray } from 'drizzle-orm';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { getDocument, putDocument } from '#service/documents.ts';
import { fail } from '#service/fail.ts';
import { findGrant, issueGrant } from '#service/grants.ts';
import type { AccountContext } from '#service/request-context.ts';
import { documents } from '#service/tables.ts';
import {
  PROFILE_DIMENSION_KEYS,
  PROFILE_POLICY,
  type PrivateProfile,
  type PrivateProfileChange,
  type PrivateProfileSaveResult,
  type ProfileDimension,
  type ProfileGrant,
  type ProfileSummary,
  SEATING_PROFILE_POLICY,
  type SeatingProfileGrant,
  type SeatingProfileSnapshot,
} from '../contract/private-profile.ts';
import { withStudentFile } from './student-rights.ts';
import { listStudents } from './students.ts';

/**
 * Five minutes, for one student and for a class alike. A seating snapshot stays valid far longer
 * than the grant it was fetched with.
 */
const GRANT_SECONDS = 300;
/** As long as somebody may work on the seats that were worked out from it. */
const SNAPSHOT_MS = 2 * 60 * 60 * 1000;
/**
 * The kind is part of the lookup in demandGrant, so a token issued for arranging seats doesn't
 * open the profile of a single student, nor the other way round.
 */
const PROFILE_GRANT = 'PRIVATE_PROFILE';
const SEATING_GRANT = 'SEATING_PROFILE';

type DimensionKey = (typeof PROFILE_DIMENSION_KEYS)[number];
/**
 * The dimension key is left out because it is already the property name in Observations. The
 * version counts the changes of this one dimension, apart from the version of the whole document.
 */
type Observation = Omit<PrivateProfileChange['observations'][number], 'dimensionKey'> & { version: number };
/** What is stored of a student: one observation for each dimension that somebody has judged. */
type Observations = Partial<Record<DimensionKey, Observation>>;

const DIMENSIONS: Record<DimensionKey, Pick<ProfileDimension, 'label' | 'valueType' | 'unit'>> = {
  height_cm: { label: '身高', valueType: 'NUMBER', unit: 'cm' },
  front_seat_need: { label: '前排需求', valueType: 'ENUM', unit: null },
  talking_tendency: { label: '讲话倾向', valueType: 'ORDINAL', unit: null },
};

const placeOf = (studentId: string) => ({ kind: 'PRIVATE_PROFILE', scopeId: studentId });
/**
 * An observation may be stored with the value null, and such a one doesn't count as known. A
 * height of 152.5 beside a talking tendency of null gives 1, and a missing document gives 0.
 */
const valuesIn = (observations: Observations | null) =>
  Object.values(observations ?? {}).filter(({ value }) => value !== null).length;

/** The grant must be of this kind, for this student or class, and asked for by this user. */
async function demandGrant(db: Db, ctx: AccountContext, kind: string, target: string, token: string | undefined) {
  const grant = token ? await findGrant(db, kind, token) : undefined;
  // Without a token, or with one that isn't found, grant is undefined and already fails the
  // comparison of targets, which is why userId can be read without a question mark. All cases get
  // the same answer, so the caller can't tell which of them it was.
  if (grant?.target !== target || grant.userId !== ctx.user.id) {
    return fail(410, 'GRANT_EXPIRED', '授权已过期，请重新确认');
  }
  return grant;
}

/** How much is known, without any of it. */
export async function profileSummary(
  db: Db,
  ctx: AccountContext,
  studentId: string,
  mayOpen: boolean,
): Promise<ProfileSummary> {
  const { body, updatedAt } = await getDocument<Observations>(db, ctx, placeOf(studentId));
  return {
    locked: true,
    completeness: { completed: valuesIn(body), total: PROFILE_DIMENSION_KEYS.length },
    updatedAt: updatedAt?.toISOString() ?? null,
    canUnlock: mayOpen,
    canEdit: mayOpen,
  };
}

export async function unlockProfile(
  db: Db,
  ctx: AccountContext,
  studentId: string,
  purpose: string,
): Promise<ProfileGrant> {
  const grant = { kind: PROFILE_GRANT, target: studentId, userId: ctx.user.id, lifeSeconds: GRANT_SECONDS };
  const { token, expiresAt } = await issueGrant(db, grant);
  // The token is handed out only after this has been awaited. If the audit entry can't be written,
  // the caller gets no grant.
  await audit(db, ctx, { action: 'PRIVATE_PROFILE_OPENED', target: studentId, reason: purpose });
  return {
    grantToken: token,
    expiresAt: expiresAt.toISOString(),
    allowedActions: ['PROFILE_VIEW', 'PROFILE_EDIT'],
    policyVersion: PROFILE_POLICY,
  };
}

export async function privateProfile(
  db: Db,
  ctx: AccountContext,
  studentId: string,
  token: string | undefined,
): Promise<PrivateProfile> {
  await demandGrant(db, ctx, PROFILE_GRANT, studentId, token);
  const { version, body, updatedAt } = await getDocument<Observations>(db, ctx, placeOf(studentId));
  return {
    studentId,
    version,
    updatedAt: updatedAt?.toISOString() ?? null,
    dimensions: PROFILE_DIMENSION_KEYS.map((key) => {
      const observation = body?.[key];
      return {
        key,
        ...DIMENSIONS[key],
        value: observation?.value ?? null,
        sensitivity: 'PRIVATE',
        scope: { kind: 'STUDENT', id: studentId },
        source: observation ? 'TEACHER_OBSERVATION' : null,
        observedAt: observation?.observedAt ?? null,
        confidence: observation?.confidence ?? null,
        version: observation?.version ?? null,
      };
    }),
  };
}

export async function savePrivateProfile(
  db: Db,
  ctx: AccountContext,
  studentId: string,
  token: string | undefined,
  { expectedVersion, reason, observations }: PrivateProfileChange,
): Promise<PrivateProfileSaveResult> {
  await demandGrant(db, ctx, PROFILE_GRANT, studentId, token);
  // The stored body is needed twice: for the version of each dimension, and to carry over the
  // dimensions that the change doesn't name.
  const { body: present } = await getDocument<Observations>(db, ctx, placeOf(studentId));
  // Each named dimension goes one up from its own version, starting at 0: a first height gets 1,
  // the next one 2. If a key is named twice in one change, the later observation wins and the
  // version still rises by one.
  const changed = Object.fromEntries(
    observations.map(({ dimensionKey, ...observation }) => [
      dimensionKey,
      { ...observation, version: (present?.[dimensionKey]?.version ?? 0) + 1 },
    ]),
  );
  // The caller names the document version it last saw. When a save is refused because that version
  // is outdated, nothing below runs, so no change is audited that didn't happen.
  const version = await putDocument(db, ctx, placeOf(studentId), { ...present, ...changed }, expectedVersion);
  await audit(db, ctx, { action: 'PRIVATE_PROFILE_CHANGED', target: studentId, reason });
  return {
    studentId,
    version,
    updatedAt: new Date().toISOString(),
    updatedDimensionKeys: observations.map(({ dimensionKey }) => dimensionKey),
    idempotentReplay: false,
  };
}

export async function unlockSeatingProfile(
  db: Db,
  ctx: AccountContext,
  classId: string,
  purpose: string,
): Promise<SeatingProfileGrant> {
  const grant = { kind: SEATING_GRANT, target: classId, userId: ctx.user.id, lifeSeconds: GRANT_SECONDS };
  const { token, expiresAt } = await issueGrant(db, grant);
  await audit(db, ctx, { action: 'SEATING_PROFILE_OPENED', target: classId, reason: purpose });
  return { grantToken: token, expiresAt: expiresAt.toISOString(), policyVersion: SEATING_PROFILE_POLICY };
}

/** What arranging seats needs to know of the whole class. In a club, those whose file another keeps stay unknown. */
export async function seatingProfileSnapshot(
  db: Db,
  ctx: AccountContext,
  classId: string,
  token: string | undefined,
): Promise<SeatingProfileSnapshot> {
  await demandGrant(db, ctx, SEATING_GRANT, classId, token);
  const members = await listStudents(db, classId, 'ACTIVE');
  const memberIds = members.map(({ id }) => id);
  const open = await withStudentFile(db, ctx, 'PRIVATE_PROFILE', memberIds);
  // One query for the class instead of one for each student. It bypasses getDocument, so account
  // and kind have to be named here, and the kind must stay the same as in placeOf, under which the
  // profiles are saved.
  const profiles = await db
    .select({ studentId: documents.scopeId, body: documents.body })
    .from(documents)
    .where(
      and(
        eq(documents.accountId, ctx.account.id),
        eq(documents.kind, 'PRIVATE_PROFILE'),
        inArray(documents.scopeId, [...open]),
      ),
    );
  const known = new Map(profiles.map(({ studentId, body }) => [studentId, body as Observations]));
  const counts = [...known.values()].map(valuesIn);
  // Goes over all active members, not only those with a profile. A student who has none, or whose
  // file isn't open to this user, gets null for each feature and still counts in the total.
  const students = memberIds.map((studentId) => ({ studentId, features: featuresOf(known.get(studentId)) }));
  // The id is a hash of the students and their features only. The same values in the same order
  // give the same id, whenever the snapshot is made, and one changed value gives another.
  return {
    snapshotId: `sps_${createHash('sha256').update(JSON.stringify(students)).digest('hex')}`,
    policyVersion: SEATING_PROFILE_POLICY,
    generatedAt: new Date().toISOString(),
    expiresAt: new Date(Date.now() + SNAPSHOT_MS).toISOString(),
    coverage: {
      studentsTotal: students.length,
      studentsWithProfile: counts.filter((count) => count > 0).length,
      valuesPresent: counts.reduce((sum, count) => sum + count, 0),
      valuesPossible: PROFILE_DIMENSION_KEYS.length * students.length,
    },
    students,
  };
}

type Features = SeatingProfileSnapshot['students'][number]['features'];

/**
 * An Observation has the same value type under each key, so the casts tie each value to the type
 * of its own feature.
 */
function featuresOf(observations: Observations | undefined): Features {
  return {
    heightCm: (observations?.height_cm?.value ?? null) as Features['heightCm'],
    frontSeatNeed: (observations?.front_seat_need?.value ?? null) as Features['frontSeatNeed'],
    talkingTendency: (observations?.talking_tendency?.value ?? null) as Features['talkingTendency'],
  };
}
