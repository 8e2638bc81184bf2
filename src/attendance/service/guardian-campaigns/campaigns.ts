/*
 * Opens, lists and revokes invitations for a class, and finds the campaign that belongs to a code
 * a parent enters. Opening draws three secrets and stores their hashes; the lookup hashes the
 * entered text the same way and compares. Expiry is never written to the row but worked out from
 * the clock at each read, so a stored ACTIVE may already be over.
 */
import { randomInt } from 'node:crypto';
import { and, desc, eq, gt, or } from 'drizzle-orm';
import { drawCode } from '#core/service/registration.ts';
import { hashOfCode } from '#roster/service/guardians.ts';
import { classes } from '#roster/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail, notFound } from '#service/fail.ts';
import { hashOf, newToken } from '#service/grants.ts';
import type { AccountContext } from '#service/request-context.ts';
import { demand } from '#service/rights.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import type { CampaignSecrets, GuardianCampaign, NewGuardianCampaign } from '../../contract/guardian-campaigns.ts';
import { guardianCampaigns } from './tables.ts';

const HOUR_MS = 3_600_000;
const PASSCODE_LENGTH = 6;
/**
 * This much of the token stays readable in the table and in lists.
 */
const ENDING_LENGTH = 4;
const MOST_DRAWS = 10;

/**
 * A function rather than a constant, so that the time is taken at each query and not once when the
 * module loads.
 */
const isOpen = () => and(eq(guardianCampaigns.status, 'ACTIVE'), gt(guardianCampaigns.expiresAt, new Date()));

/**
 * A revoked campaign stays REVOKED after its end; only an ACTIVE one turns into EXPIRED. At the
 * exact instant of expiry it counts as expired here and as closed in isOpen.
 */
const toCampaign = (row: typeof guardianCampaigns.$inferSelect): GuardianCampaign => ({
  id: row.id,
  version: row.version,
  status: row.status === 'ACTIVE' && row.expiresAt <= new Date() ? 'EXPIRED' : row.status,
  createdAt: row.createdAt.toISOString(),
  expiresAt: row.expiresAt.toISOString(),
  visibleScopes: row.visibleScopes,
  linkEnding: row.linkEnding,
});

/** Newest first. */
export async function listCampaigns(db: Db, classId: string, includeClosed: boolean): Promise<GuardianCampaign[]> {
  // With closed ones included the second condition is undefined, which and() leaves out.
  const rows = await db
    .select()
    .from(guardianCampaigns)
    .where(and(eq(guardianCampaigns.classId, classId), includeClosed ? undefined : isOpen()))
    .orderBy(desc(guardianCampaigns.createdAt), guardianCampaigns.id);
  return rows.map(toCampaign);
}

/**
 * The upper bound is exclusive, so the class code runs from 10000000 to 99999999 and has eight
 * digits without a leading zero.
 */
const drawSecrets = (): CampaignSecrets => ({
  token: newToken(),
  passcode: drawCode().slice(0, PASSCODE_LENGTH),
  classCode: String(randomInt(1e7, 1e8)),
});

/**
 * Ways in for the parents of a whole class; `issueInvite` of the area roster makes a code for one child's parent. The answer
 * is the only place where they stand in clear text.
 */
export async function openCampaign(
  db: Db,
  ctx: AccountContext,
  { groupId: classId, expiresInHours, visibleScopes }: NewGuardianCampaign,
): Promise<GuardianCampaign & CampaignSecrets> {
  const expiresAt = new Date(Date.now() + expiresInHours * HOUR_MS);
  // Each pass draws all three secrets anew, and after ten collisions the caller gets a 503 instead
  // of an endless loop.
  for (let draw = 0; draw < MOST_DRAWS; draw += 1) {
    const secrets = drawSecrets();
    // A collision comes back as no row instead of an error, which in PostgreSQL would abort a
    // surrounding transaction and rule out another try.
    const [row] = await db
      .insert(guardianCampaigns)
      .values({
        classId,
        visibleScopes,
        expiresAt,
        createdBy: ctx.user.id,
        tokenHash: hashOf(secrets.token),
        linkEnding: secrets.token.slice(-ENDING_LENGTH),
        passcodeHash: hashOfCode(secrets.passcode),
        classCodeHash: hashOfCode(secrets.classCode),
      })
      .onConflictDoNothing() // another class has one of the short codes
      .returning();
    if (!row) continue;
    // Reached only once a row is stored, so failed draws leave no audit entry.
    await audit(db, ctx, { action: 'GUARDIAN_CAMPAIGN_OPENED', target: classId });
    return { ...toCampaign(row), ...secrets };
  }
  return fail(503, 'CODES_EXHAUSTED', '暂时无法生成邀请，请稍后重试');
}

export async function revokeCampaign(
  db: Db,
  ctx: AccountContext,
  id: string,
  { expectedVersion, reason }: { expectedVersion: number; reason: string },
): Promise<GuardianCampaign> {
  // In a transaction the lock lasts until its end: of two revocations at once, the second waits,
  // then reads REVOKED and is refused. The class to check rights against is known only from this
  // row.
  const [present] = await db.select().from(guardianCampaigns).where(eq(guardianCampaigns.id, id)).for('update');
  if (!present) return notFound('邀请');
  await demand(db, ctx, 'GUARDIAN_MANAGE', { classId: present.classId });
  // Looks at the stored status, so a campaign past its expiry can still be revoked.
  if (present.status !== 'ACTIVE') conflict('邀请已经撤销，请刷新');
  const row = await updateVersioned(db, guardianCampaigns, id, expectedVersion, { status: 'REVOKED' });
  await audit(db, ctx, { action: 'GUARDIAN_CAMPAIGN_REVOKED', target: present.classId, reason });
  return toCampaign(row);
}

/** The open campaign to which a link's token, a passcode or a class code leads. */
export async function campaignOf(db: Db, wayIn: string) {
  // The text is tried as all three kinds at once, so the parent need not say which one it is. The
  // join also demands an active class: the codes of an open campaign lead nowhere while its class
  // is not. Without a match the result is undefined.
  const [found] = await db
    .select({ id: guardianCampaigns.id })
    .from(guardianCampaigns)
    .innerJoin(classes, and(eq(classes.id, guardianCampaigns.classId), eq(classes.status, 'ACTIVE')))
    .where(
      and(
        or(
          eq(guardianCampaigns.tokenHash, hashOf(wayIn.trim())),
          eq(guardianCampaigns.passcodeHash, hashOfCode(wayIn)),
          eq(guardianCampaigns.classCodeHash, hashOfCode(wayIn)),
        ),
        isOpen(),
      ),
    );
  return found;
}
