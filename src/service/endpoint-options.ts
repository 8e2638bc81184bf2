import { z } from 'zod';
import type { Db } from './database/db.ts';
import type { AccountContext } from './request-context.ts';
import { type AccountAction, type ClassAction, demand, demandSchool, goIntoClass } from './rights.ts';

// What most endpoints say of themselves: who calls them, whom their address names, and what right it takes.

interface Asking {
  db: Db;
  ctx: AccountContext;
}

export const account = { access: 'account' } as const;
export const ofClass = { ...account, params: z.object({ classId: z.uuid() }) };
/** For a read of what a school has: with a class it is the school of that class. */
export const perhapsOfClass = {
  ...account,
  query: z.object({ classId: z.optional(z.uuid()) }),
  may: ({ db, ctx, query }: Asking & { query: { classId?: string | undefined } }) => goIntoClass(db, ctx, query),
};
export const ofStudent = { ...account, params: z.object({ studentId: z.uuid() }) };

/** For whoever has this right in the class that the query or the body names. */
export const inClassOf = <Part extends 'params' | 'query' | 'body'>(part: Part, action: ClassAction) => ({
  ...account,
  may: (call: Asking & Record<Part, { classId: string }>) => demand(call.db, call.ctx, action, call[part]),
});
/** For whoever has this right in the class of the address. */
export const inClass = (action: ClassAction) => ({ ...ofClass, ...inClassOf('params', action) });
export const inAccount = (action: AccountAction) => ({
  ...account,
  may: ({ db, ctx }: Asking) => demand(db, ctx, action),
});
/** For the administrators of a school, whatever role the page works in. */
export const forAdmins = { ...account, may: ({ ctx }: Asking) => demandSchool(ctx) };

/**
 * For sign-ins that ask somebody outside: strangers could have him asked, and the log written, without end. The staff of a
 * whole school may come from one address.
 */
export const signInRate = { max: 300, timeWindow: '1 minute' };
