/*
 * Takes in parents' requests to be linked to a child and lets a teacher decide on them. Filing
 * looks up the campaign by the code the parent entered and stores a claim under it. Reviewing
 * locks the claim, checks rights, version and status, and on approval writes the guardian link
 * before the claim is marked as decided. What the parent may see comes from the campaign, not from
 * the claim.
 */
import { and, asc, eq, sql } from 'drizzle-orm';
import { demandInClass } from '#roster/service/in-class.ts';
import { demandForStudentFile } from '#roster/service/student-rights.ts';
import { guardianLinks } from '#roster/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail, notFound } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { demand } from '#service/rights.ts';
import { updateVersioned, versionConflict } from '#service/versioned-update.ts';
import type { GuardianClaim, GuardianReview } from '../../contract/guardian-campaigns.ts';
import { campaignOf } from './campaigns.ts';
import { type CLAIM_STATES, guardianCampaigns, guardianClaims } from './tables.ts';

const toClaim = (row: typeof guardianClaims.$inferSelect): GuardianClaim => ({
  id: row.id,
  version: row.version,
  guardianUserId: row.guardianUserId,
  relation: row.relation,
  studentNameHint: row.studentNameHint,
  createdAt: row.createdAt.toISOString(),
  status: row.status,
});

/** Who has waited longest stands first. */
export async function listClaims(db: Db, classId: string, status?: (typeof CLAIM_STATES)[number]) {
  // The class is reached through the campaign, whatever that campaign's state, so claims filed
  // before a revocation remain listed. Without a status that condition is undefined and drops out.
  const rows = await db
    .select({ claim: guardianClaims })
    .from(guardianClaims)
    .innerJoin(guardianCampaigns, eq(guardianCampaigns.id, guardianClaims.campaignId))
    .where(and(eq(guardianCampaigns.classId, classId), status && eq(guardianClaims.status, status)))
    .orderBy(asc(guardianClaims.createdAt), guardianClaims.id);
  return rows.map(({ claim }) => toClaim(claim));
}

/** What a parent says of themselves binds nobody until the teacher has looked at it. */
export async function fileClaim(
  db: Db,
  guardianUserId: number,
  { wayIn, ...claim }: { wayIn: string; relation: string; studentNameHint: string },
): Promise<GuardianClaim> {
  const campaign = await campaignOf(db, wayIn);
  // A mistyped, a revoked and an expired code get the same answer.
  if (!campaign) return fail(404, 'INVITE_INVALID', '邀请无效、已撤销或已过期');
  // The code is split off in the parameters, so only the relation and the name hint go into the
  // row.
  const [row] = await db
    .insert(guardianClaims)
    .values({ ...claim, guardianUserId, campaignId: campaign.id })
    .onConflictDoNothing()
    .returning();
  // No row back means that an existing claim stood in the way of the insert.
  return row ? toClaim(row) : fail(409, 'DUPLICATE', '申请已经提交，请等待老师审核');
}

export async function reviewClaim(db: Db, ctx: AccountContext, id: string, review: GuardianReview) {
  // Locks the claim but not its campaign, so reviews of other claims under the same campaign need
  // not wait for this one.
  const [found] = await db
    .select({ claim: guardianClaims, campaign: guardianCampaigns })
    .from(guardianClaims)
    .innerJoin(guardianCampaigns, eq(guardianCampaigns.id, guardianClaims.campaignId))
    .where(eq(guardianClaims.id, id))
    .for('update', { of: guardianClaims });
  if (!found) return notFound('申请');
  const { claim, campaign } = found;
  await demand(db, ctx, 'GUARDIAN_MANAGE', { classId: campaign.classId });
  // Compared before the status, so a reviewer with an outdated view hears of the version conflict
  // even if the claim has been decided meanwhile.
  if (claim.version !== review.expectedVersion) versionConflict();
  if (claim.status !== 'PENDING') conflict('申请已经处理，请刷新');

  const isApproved = review.decision === 'APPROVE';
  // The student matters only for an approval. Both checks on the student come before the link is
  // written, one against the campaign's class and one for the reviewer's right.
  if (isApproved) {
    await demandInClass(db, campaign.classId, review.studentId);
    await demandForStudentFile(db, ctx, 'GUARDIAN_MANAGE', review.studentId);
    const { guardianUserId, relation } = claim;
    const { visibleScopes } = campaign;
    const known = guardianLinks.visibleScopes;
    // Only an active link counts as a conflict; an ended one does not stop a new row. The scopes
    // are replaced, not merged, and the relation of an existing link stays as it was. Containment
    // both ways means the same set in any order, so approving ['growth'] over ['growth'] changes
    // nothing and leaves the version alone.
    await db
      .insert(guardianLinks)
      .values({ guardianUserId, relation, studentId: review.studentId, visibleScopes })
      .onConflictDoUpdate({
        // The parent is linked already, and from now on sees what was approved last.
        target: [guardianLinks.studentId, guardianLinks.guardianUserId],
        targetWhere: sql`status = 'ACTIVE'`,
        set: { visibleScopes, version: sql`${guardianLinks.version} + 1` },
        setWhere: sql`not (${known} @> excluded.visible_scopes and ${known} <@ excluded.visible_scopes)`,
      });
  }
  // A rejection stores no student, even if the review names one.
  const row = await updateVersioned(db, guardianClaims, id, claim.version, {
    status: isApproved ? 'APPROVED' : 'REJECTED',
    studentId: isApproved ? review.studentId : null,
    reviewedBy: ctx.user.id,
    reviewedAt: new Date(),
  });
  // An approval is recorded against the student, a rejection against the claim, since it links no
  // student.
  await audit(db, ctx, {
    action: isApproved ? 'GUARDIAN_CLAIM_APPROVED' : 'GUARDIAN_CLAIM_REJECTED',
    target: isApproved ? review.studentId : id,
    reason: review.reason,
  });
  return toClaim(row);
}
