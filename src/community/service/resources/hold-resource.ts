import { and, eq } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { conflict, fail } from '#service/fail.ts';
import type { SessionContext } from '#service/request-context.ts';
import { demandMember } from '../circles/standing.ts';
import { circleResources } from '../tables.ts';

export type Resource = typeof circleResources.$inferSelect;
export type ResourceIds = { circleId: string; resourceId: string };

export const noResource = () => fail(404, 'NOT_FOUND', '资源不存在，可能已下架');
/** Held until the transaction ends: of two who take a step at once the second sees what the first has done. */
export async function hold(db: Db, { circleId, resourceId }: ResourceIds): Promise<Resource> {
  const [resource] = await db
    .select()
    .from(circleResources)
    .where(and(eq(circleResources.id, resourceId), eq(circleResources.circleId, circleId)))
    .for('update');
  return resource ?? noResource();
}

/** For what stays its author's when she has left the circle, or it is closed. Nobody else learns of it. */
export async function holdAuthored(db: Db, ctx: SessionContext, ids: ResourceIds): Promise<Resource> {
  const resource = await hold(db, ids);
  return resource.authorUserId === ctx.user.id ? resource : noResource();
}

export async function holdOwn(db: Db, ctx: SessionContext, ids: ResourceIds): Promise<Resource> {
  await demandMember(db, ids.circleId, ctx.user.id);
  return holdAuthored(db, ctx, ids);
}

export async function holdOpen(db: Db, ctx: SessionContext, ids: ResourceIds): Promise<Resource> {
  const resource = await holdOwn(db, ctx, ids);
  const isOpen = resource.status === 'DRAFT' || resource.status === 'REJECTED';
  return isOpen ? resource : conflict('这份投稿已提交或结束，不能再修改，请刷新后查看');
}
