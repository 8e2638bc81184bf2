/*
 * Registers the endpoint that lists a class's leave plans, together with the local routes that
 * enter and cancel leave.
 */
import * as z from 'zod/mini';
import type { Api } from '#service/endpoint.ts';
import { inClass } from '#service/endpoint-options.ts';
import { readLeavePlans } from './leave-plans.ts';
import { localLeaveEndpoints } from './local-leave.ts';

const PATH = '/api/kelvo/v1/daily-work/classes/:classId/attendance-leave-plans';
/**
 * The flag is an enum of two strings because query values arrive as text, and the string 'false'
 * is itself truthy.
 */
const query = z.object({
  studentId: z.optional(z.uuid()),
  includeCanceled: z._default(z.enum(['true', 'false']), 'false'),
});

export function leaveEndpoints(api: Api) {
  localLeaveEndpoints(api);
  api.get(PATH, { ...inClass('ATTENDANCE_VIEW'), query }, async ({ db, params: { classId }, query }) => {
    const includeCanceled = query.includeCanceled === 'true';
    const plans = await readLeavePlans(db, { classIds: [classId], studentId: query.studentId, includeCanceled });
    // Takes off `studentName`, which `readLeavePlans` adds to the contract's plan.
    return plans.map(({ studentName: _, ...plan }) => plan);
  });
}
