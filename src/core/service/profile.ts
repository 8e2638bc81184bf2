/*
 * Reads the signed-in user's profile and saves changes to it. Reading folds the user and their
 * sign-in identities into one row and masks the phone; saving is a single conditional UPDATE that
 * goes through only while the stored version is the one the page last saw. That version leaves the
 * read as profileVersion and comes back as expectedVersion.
 */
import { and, eq, sql } from 'drizzle-orm';
import { z } from 'zod';
import { faceAddress } from '#core/avatars/avatar-addresses.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { SessionContext } from '#service/request-context.ts';
import { snakeCase } from '#service/snake-case.ts';
import { versionConflict } from '#service/versioned-update.ts';
import { emailShownIn, maskedPhone } from './identifiers.ts';
import { loginIdentities, users } from './tables.ts';

export async function signedInUser(db: Db, ctx: Pick<SessionContext, 'user' | 'confinedTo'>) {
  // A user may have several identity rows. The filtered max, with the grouping by user id, puts
  // each kind into its own column of one row, null where the user has no identity of that kind.
  const subject = (kind: string) =>
    sql<string | null>`max(${loginIdentities.subject}) filter (where ${loginIdentities.kind} = ${kind})`;
  const [row] = await db
    .select({
      id: users.id,
      publicId: users.publicId,
      publicCode: users.publicCode,
      displayName: users.displayName,
      avatarUrl: users.avatarUrl,
      gender: users.gender,
      defaultSubject: users.defaultSubject,
      profileVersion: users.profileVersion,
      email: subject('EMAIL'),
      phone: subject('PHONE'),
    })
    .from(users)
    .leftJoin(loginIdentities, eq(loginIdentities.userId, users.id))
    .where(eq(users.id, ctx.user.id))
    .groupBy(users.id);
  if (!row) return fail(401, 'SESSION_INVALID', '登录已过期，请重新登录');
  // The full phone is split off here so that it does not go out with the rest; the label shows it
  // masked, or else the email, or else the public code.
  const { phone, ...user } = row;
  const email = emailShownIn(ctx, row.email ?? '');
  return { ...user, email, accountLabel: phone ? maskedPhone(phone) : email || user.publicCode };
}

/**
 * Trimming comes before the length check, so a name of blanks alone is refused, while a blank
 * defaultSubject passes and is saved as null.
 */
export const ProfileChange = z.object({
  displayName: z.string().trim().min(1).max(100),
  avatarUrl: z.string().nullable(),
  defaultSubject: z.string().trim().max(100).nullable(),
  expectedVersion: z.int().min(1),
});

/**
 * Whether the address is saved. Otherwise the stored avatar stays: a picture from the device is kept in the browser
 * alone, and one on a foreign server would tell its owner who looks at it.
 */
const isStored = (avatarUrl: string | null) =>
  !avatarUrl || (!avatarUrl.startsWith('data:') && faceAddress(avatarUrl) !== null);

export async function saveProfile(db: Db, userId: number, change: z.output<typeof ProfileChange>) {
  const { displayName, avatarUrl, defaultSubject, expectedVersion } = change;
  // Check and increment are one statement: of two saves that both expect version 3, the first
  // makes it 4 and the second matches no row, which ends in the conflict. A picture that is not
  // stored is left out of the SET, so the returned row shows the old one.
  const [saved] = await db
    .update(users)
    .set({
      displayName,
      defaultSubject: defaultSubject || null,
      ...(isStored(avatarUrl) && { avatarUrl: avatarUrl?.slice(0, 500) || null }),
      profileVersion: sql`${users.profileVersion} + 1`,
    })
    .where(and(eq(users.id, userId), eq(users.profileVersion, expectedVersion)))
    .returning({
      displayName: users.displayName,
      avatarUrl: users.avatarUrl,
      gender: users.gender,
      defaultSubject: users.defaultSubject,
      profileVersion: users.profileVersion,
    });
  return saved ? snakeCase(saved) : versionConflict();
}
