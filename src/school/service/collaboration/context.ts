import { eq } from 'drizzle-orm';
import { classes } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import type { AccountContext } from '#service/request-context.ts';
import { can } from '#service/rights.ts';
import { listInvitations } from './class-invitations.ts';
import { mayHandOn, staffOf } from './staff.ts';

/** A class with those who work in it, the one in charge first. Addresses are for who manages them, and one's own. */
export async function collaborationContext(db: Db, ctx: AccountContext, classId: string) {
  const mayManage = await can(db, ctx, 'STAFF_MANAGE', { classId });
  const mayAppoint = await mayHandOn(db, ctx, classId);
  const [space] = await db
    .select({
      id: classes.id,
      name: classes.name,
      code: classes.code,
      version: classes.version,
      status: classes.status,
    })
    .from(classes)
    .where(eq(classes.id, classId));
  const members = (await staffOf(db, classId)).map(({ staff, displayName, email, ...days }) => {
    const isOrdinary = mayManage && staff.role !== 'OWNER' && !days.isOver;
    return {
      id: staff.id,
      userId: staff.userId,
      displayName,
      email: mayManage || staff.userId === ctx.user.id ? email : null,
      role: staff.role,
      duty: staff.duty,
      subjectId: staff.subjectId,
      academicYearId: staff.academicYearId,
      termId: staff.termId,
      validFrom: staff.validFrom,
      validUntil: staff.validUntil,
      status: days.isOver ? 'EXPIRED' : 'ACTIVE',
      version: staff.version,
      sourceType: staff.sourceType,
      allowedActions: [
        ...(isOrdinary ? ['EDIT', 'REMOVE'] : []),
        ...(isOrdinary && mayAppoint && days.hasBegun ? ['TRANSFER_OWNER'] : []),
      ],
    };
  });
  return {
    contractVersion: '1.0.0',
    class: space,
    allowedActions: mayManage ? ['MANAGE_MEMBERS', 'INVITE'] : [],
    owner: members.find(({ role }) => role === 'OWNER') ?? null,
    members,
    invitations: await listInvitations(db, classId, mayManage),
    teacherProfiles: [], // nobody is invited by name
  };
}
