import { and, eq, gt, isNull, ne, not, sql } from 'drizzle-orm';
import { users } from '#core/service/tables.ts';
import { inChargeOf } from '#roster/service/in-charge.ts';
import { classes } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { notify } from '#shell/service/notifications.ts';
import { displays } from '../tables.ts';
import { isLedByMaker } from './displays.ts';

/**
 * When somebody no longer leads a class, tells those in charge what becomes of the displays that she had set up: one
 * opened by her link goes dark, a paired one goes on. Everybody hears of each once.
 */
export async function tellOfFormerLeaders(db: Db) {
  const left = await db
    .select({
      id: displays.id,
      classId: displays.classId,
      label: displays.label,
      isLink: sql<boolean>`${displays.sessionKind} = 'COMPATIBILITY_LINK'`,
      className: classes.name,
      makerId: displays.createdBy,
      maker: users.displayName,
    })
    .from(displays)
    .innerJoin(classes, and(eq(classes.id, displays.classId), ne(classes.status, 'RECYCLED')))
    .innerJoin(users, eq(users.id, displays.createdBy))
    .where(and(isNull(displays.revokedAt), gt(displays.expiresAt, sql`now()`), not(isLedByMaker)));
  for (const { id, classId, label, isLink, className, makerId, maker } of left) {
    await notify(db, await inChargeOf(db, classId), {
      kind: 'display',
      type: '系统',
      title: isLink ? `${className}的大屏链接已失效` : `${className}的大屏由${maker}授权`,
      content: isLink
        ? `${maker}已不再管理这个班级，链接“${label}”随之失效。使用这个链接的大屏会停止显示，请重新配对大屏或创建链接。`
        : `${maker}已不再管理这个班级，但“${label}”仍可使用。如不需要，请在“班级大屏”中撤销。`,
      of: { classId },
      occasion: `former-leader:${id}:${makerId}`,
    });
  }
}
