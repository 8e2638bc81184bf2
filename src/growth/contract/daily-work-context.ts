import * as z from 'zod/mini';
import { flag } from '#core/request/answer-fields.ts';
import { listOf, rowOf } from '#core/request/answer-rows.ts';

/** What the user may do in each of her organisations. */
export const dailyWorkContext = listOf(
  rowOf({
    organizationId: z.string(),
    organizationName: z.string(),
    /** Evaluate, redeem and edit rules, in some class at least. */
    canManagePoints: flag,
    canManageAttendance: flag,
    canManageOrgRules: flag,
  }),
);
