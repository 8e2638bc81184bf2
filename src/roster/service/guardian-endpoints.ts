/*
 * Offers the routes by which teachers list, issue and revoke guardian invites and links. Where the
 * path names the student, the options check the right to manage guardians. Where it does not,
 * `account` only lets the request in, and the right is checked once the student is known.
 */
import * as z from 'zod/mini';
import type { Api } from '#service/endpoint.ts';
import { account } from '#service/endpoint-options.ts';
import { newGuardianInvite } from '../contract/guardians.ts';
import { versionAndReason } from '../contract.ts';
import { issueInvite, listInvites, listLinks, revokeInvite, revokeLink } from './guardians.ts';
import { demandForStudentFile, inStudentFile } from './student-rights.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';

/**
 * Only the exact text `false` switches the flag off. A missing value, `0` or `FALSE` all give
 * true, so closed and revoked entries are listed unless the caller declines them.
 */
const notFalse = z.pipe(
  z.optional(z.string()),
  z.transform((value) => value !== 'false'),
);

export function guardianEndpoints(api: Api) {
  const student = `${DAILY_WORK}/students/:studentId`;
  api.get(
    `${student}/guardian-links`,
    { ...inStudentFile('GUARDIAN_MANAGE'), query: z.object({ includeRevoked: notFalse }) },
    ({ db, params: { studentId }, query }) => listLinks(db, studentId, query.includeRevoked),
  );
  api.get(
    `${student}/guardian-invites`,
    { ...inStudentFile('GUARDIAN_MANAGE'), query: z.object({ includeClosed: notFalse }) },
    ({ db, ctx, params: { studentId }, query }) => listInvites(db, ctx, studentId, query.includeClosed),
  );

  api.post(
    `${DAILY_WORK}/guardian-invites`,
    { ...account, body: newGuardianInvite, showsSecret: true },
    async ({ db, ctx, body }) => {
      // The student is named in the body, so the check has to happen here, before a code is drawn.
      await demandForStudentFile(db, ctx, 'GUARDIAN_MANAGE', body.studentId);
      return issueInvite(db, ctx, body);
    },
  );
  // The path gives only the invite; `revokeInvite` reads its row to learn the student, and then
  // checks the right.
  api.post(
    `${DAILY_WORK}/guardian-invites/:inviteId/revoke`,
    { ...account, params: z.object({ inviteId: z.uuid() }), body: versionAndReason },
    ({ db, ctx, params, body }) => revokeInvite(db, ctx, params.inviteId, body),
  );
  api.post(
    `${DAILY_WORK}/student-guardian-links/:linkId/revoke`,
    { ...account, params: z.object({ linkId: z.uuid() }), body: versionAndReason },
    ({ db, ctx, params, body }) => revokeLink(db, ctx, params.linkId, body),
  );
}
