import { z } from 'zod';

// What most endpoints say of themselves: who calls them, and whom their address names.

export const account = { access: 'account' } as const;
export const ofClass = { ...account, params: z.object({ classId: z.uuid() }) };
/** For a read of what a school has: with a class it is the school of that class. */
export const perhapsOfClass = { ...account, query: z.object({ classId: z.optional(z.uuid()) }) };
export const ofStudent = { ...account, params: z.object({ studentId: z.uuid() }) };
