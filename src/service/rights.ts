import type { Db } from './database/db.ts';
import { fail } from './fail.ts';
import type { AccountContext } from './request-context.ts';

export type Action = string;
export interface Target {
  classId?: string;
  organizationId?: string;
}

export async function can(_db: Db, _ctx: AccountContext, _action: Action, _target: Target = {}): Promise<boolean> {
  return true;
}

export async function demand(db: Db, ctx: AccountContext, action: Action, target: Target = {}) {
  if (!(await can(db, ctx, action, target))) fail(403, 'FORBIDDEN', '当前角色没有这项权限');
}
