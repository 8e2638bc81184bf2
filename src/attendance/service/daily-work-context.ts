import type { Db } from '#service/database/db.ts';
import type { AccountContext } from '#service/request-context.ts';
import { can, canSomewhere } from '#service/rights.ts';
import { snakeCase } from '#service/snake-case.ts';

/** What the user may do in the selected account; a personal one stands for an organisation too. */
export async function dailyWorkContext(db: Db, ctx: AccountContext) {
  const { id, name } = ctx.account.organization ?? ctx.account;
  return [
    snakeCase({
      organizationId: id,
      organizationName: name,
      canManagePoints: await canSomewhere(db, ctx, 'POINTS_RECORD'),
      canManageAttendance: await canSomewhere(db, ctx, 'ATTENDANCE_MANAGE'),
      canManageOrgRules: await can(db, ctx, 'SCHOOL_MANAGE'),
    }),
  ];
}
