import { fail } from '#service/fail.ts';
import type { ConsoleContext } from '#service/request-context.ts';
import type { PlatformRights } from '../contract/access.ts';
import { rightsOf } from '../model/rights.ts';

/**
 * What every endpoint of the console begins with: `{ ...permitted('canManageMembers'), body }`. All operators may read.
 */
export const permitted = (right: keyof PlatformRights) =>
  ({
    access: 'console',
    right: ({ ctx }: { ctx: ConsoleContext }) => {
      if (!rightsOf(ctx.operatorRole)[right]) fail(403, 'FORBIDDEN', '当前后台角色没有这项权限，请联系后台管理员');
    },
  }) as const;

export const forOperators = permitted('canRead');
