/*
 * Takes back what one user holds in organization accounts: class places, teaching assignments,
 * unit authorizations, managed units and pending class invitations. The subqueries built first
 * aren't awaited; they go into the later updates and narrow them to one school or to all. The
 * class ids that the first two updates return are what forgetGrants needs, so it has to follow
 * them. Nothing is deleted here: rows get an end status, an end date or a cleared reference.
 */
import { and, eq, inArray, isNull, or } from 'drizzle-orm';
import type { Leaver } from '#core/service/account-deletion.ts';
import { accounts, teacherProfiles } from '#core/service/tables.ts';
import { forgetGrants } from '#grades/service/checkin/collaborators.ts';
import { classes, classStaff } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { classInvitations, organizationUnits, teachingAssignments, unitAuthorizations } from './tables.ts';

/**
 * Ends all that somebody was charged with at a school, or at every one: who comes back begins anew. A class without
 * anybody in charge waits for the administrators to name the next.
 */
export async function endDuties(db: Db, { userId, accountId }: Pick<Leaver, 'userId'> & { accountId?: string }) {
  // Without accountId the second condition is undefined and drizzle drops it, so all ORGANIZATION
  // accounts match. The id of an account of another kind matches none.
  const ofSchools = db
    .select({ id: accounts.id })
    .from(accounts)
    .where(and(eq(accounts.kind, 'ORGANIZATION'), accountId ? eq(accounts.id, accountId) : undefined));
  const ownProfiles = db
    .select({ id: teacherProfiles.id })
    .from(teacherProfiles)
    .where(and(eq(teacherProfiles.principalId, userId), inArray(teacherProfiles.accountId, ofSchools)));
  const classesThere = db.select({ id: classes.id }).from(classes).where(inArray(classes.accountId, ofSchools));
  // A place counts if the class belongs to the school, or if she joined a class elsewhere through
  // the school's account.
  const places = await db
    .update(classStaff)
    .set({ status: 'REMOVED' })
    .where(
      and(
        eq(classStaff.userId, userId),
        eq(classStaff.status, 'ACTIVE'),
        or(inArray(classStaff.classId, classesThere), inArray(classStaff.joinedAccountId, ofSchools)),
      ),
    )
    .returning({ classId: classStaff.classId });
  // Relations that ended earlier keep their date.
  const relations = await db
    .update(teachingAssignments)
    .set({ endedAt: new Date() })
    .where(and(inArray(teachingAssignments.teacherProfileId, ownProfiles), isNull(teachingAssignments.endedAt)))
    .returning({ classId: teachingAssignments.classId });
  // A class may come twice: places in A and B and an assignment in B give A, B, B.
  await forgetGrants(
    db,
    userId,
    [...places, ...relations].map(({ classId }) => classId),
  );
  await db
    .update(unitAuthorizations)
    .set({ status: 'REVOKED' })
    .where(and(inArray(unitAuthorizations.teacherProfileId, ownProfiles), eq(unitAuthorizations.status, 'ACTIVE')));
  await db
    .update(organizationUnits)
    .set({ managerProfileId: null })
    .where(inArray(organizationUnits.managerProfileId, ownProfiles));
  // Invitations she made for classes of other accounts stay open, and so do the records of those
  // already used.
  await db
    .update(classInvitations)
    .set({ status: 'REVOKED', sealedToken: null })
    .where(
      and(
        eq(classInvitations.createdBy, userId),
        eq(classInvitations.status, 'PENDING'),
        inArray(classInvitations.classId, classesThere),
      ),
    );
}
