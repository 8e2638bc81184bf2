/*
 * Lets those with the member managing right over a student see the state of that student's login
 * and issue or reset it. It also mounts the local sign-in page.
 */
import { z } from 'zod';
import { readPhone } from '#core/service/identifiers.ts';
import { inStudentFile } from '#roster/service/student-rights.ts';
import type { Api } from '#service/endpoint.ts';
import { localStudentPage } from './local-student.ts';
import { issueLogin, loginState } from './student-logins.ts';

const CREDENTIALS = '/api/kelvo/v1/student/students/:studentId/credentials';
const forManagers = inStudentFile('MEMBER_MANAGE');
const issuing = { ...forManagers, body: z.object({ parentPhone: z.string().max(40) }), showsSecret: true } as const;

export function studentLoginEndpoints(api: Api) {
  api.get(CREDENTIALS, forManagers, ({ db, params: { studentId } }) => loginState(db, studentId));
  // No transaction around the handler: issueLogin opens its own once the slow hashing is done.
  api.post(CREDENTIALS, { ...issuing, transaction: false }, ({ db, ctx, params: { studentId }, body }) => {
    readPhone(body.parentPhone);
    return issueLogin(db, ctx, studentId);
  });
  localStudentPage(api);
}
