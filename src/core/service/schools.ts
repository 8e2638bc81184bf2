/*
 * Creates schools and makes people members of them. Founding writes the organization, its account
 * and the catalogue, then sends the founder through joinSchool like everyone else. The steps share
 * the caller's database handle and open no transaction here.
 */
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { seedCatalogue } from './catalogue.ts';
import { accounts, organizationMembers, organizations, teacherProfiles } from './tables.ts';

interface School {
  organizationId: string;
  accountId: string;
}

type NewSchool = Omit<typeof organizations.$inferInsert, 'id' | 'kind'> & { creatorUserId: number };

/** Makes a school with its account and catalogue; who founds it administers it. */
export async function foundSchool(db: Db, school: NewSchool): Promise<School> {
  const organizationId = await insertRow(db, organizations, { ...school, kind: 'SCHOOL' });
  // The inserted row is returned because the catalogue needs its id and time zone, which are not
  // given here.
  const [account] = await db.insert(accounts).values({ kind: 'ORGANIZATION', organizationId }).returning();
  const accountId = account?.id as string;
  await seedCatalogue(db, accountId, account?.timeZone as string);
  const founded = { organizationId, accountId };
  await joinSchool(db, founded, school.creatorUserId, ['organization_admin', 'organization_teacher']);
  return founded;
}

/**
 * Joining again is allowed and overwrites the membership: an administrator who is joined without
 * roleCodes is left with organization_teacher alone, and joinedAt starts anew.
 */
export async function joinSchool(
  db: Db,
  { organizationId, accountId }: School,
  userId: number,
  roleCodes = ['organization_teacher'],
) {
  const membership = { roleCodes, status: 'ACTIVE' as const, joinedAt: new Date() };
  await db
    .insert(organizationMembers)
    .values({ organizationId, userId, ...membership })
    .onConflictDoUpdate({ target: [organizationMembers.organizationId, organizationMembers.userId], set: membership });
  // The membership hangs on the organization, this profile on its account. For an existing profile
  // only the status is set back to ACTIVE.
  await db
    .insert(teacherProfiles)
    .values({ accountId, principalId: userId })
    .onConflictDoUpdate({
      target: [teacherProfiles.accountId, teacherProfiles.principalId],
      set: { status: 'ACTIVE' },
    });
}
