import { z } from 'zod';

// What most endpoints say of themselves: who calls them, and whom their address names.

export const account = { access: 'account' } as const;
export const ofClass = { ...account, params: z.object({ classId: z.uuid() }) };
export const ofStudent = { ...account, params: z.object({ studentId: z.uuid() }) };
