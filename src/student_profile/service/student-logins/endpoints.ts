import { z } from 'zod';
import { readPhone } from '#core/service/identifiers.ts';
import { demandForStudentFile } from '#roster/service/student-rights.ts';
import type { Api } from '#service/endpoint.ts';
import { ofStudent } from '#service/endpoint-options.ts';
import { localStudentPage } from './local-student.ts';
import { issueLogin, loginState } from './student-logins.ts';

const CREDENTIALS = '/api/kelvo/v1/student/students/:studentId/credentials';
const issuing = { ...ofStudent, body: z.object({ parentPhone: z.string().max(40) }), showsSecret: true } as const;

export function studentLoginEndpoints(api: Api) {
  api.get(CREDENTIALS, ofStudent, async ({ db, ctx, params: { studentId } }) => {
    await demandForStudentFile(db, ctx, 'MEMBER_MANAGE', studentId);
    return loginState(db, studentId);
  });
  api.post(CREDENTIALS, { ...issuing, transaction: false }, async ({ db, ctx, params: { studentId }, body }) => {
    await demandForStudentFile(db, ctx, 'MEMBER_MANAGE', studentId);
    readPhone(body.parentPhone);
    return issueLogin(db, ctx, studentId);
  });
  localStudentPage(api);
}
