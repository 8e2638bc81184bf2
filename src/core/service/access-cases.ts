/*
 * Pairs routes, written as method and path, with the group each is for and, where a case has one,
 * the body or query to call it with. It is plain data, worked out once when the module loads.
 * Small shared pieces are spread into the entries, so a change to one of them reaches the cases
 * built on it.
 */
import { randomUUID } from 'node:crypto';
import type { AccessCases } from '#service/access-cases.ts';

const AUTH = '/api/kelvo/v1/auth';
const SECURITY = `${AUTH}/account-security`;
const INVITE = '/api/kelvo/v1/invite';
const SUBJECTS = '/api/kelvo/v2/school-foundation/subjects';
const oneself = { for: 'ONESELF' } as const;
const phone = '13900000000';
/**
 * A well-formed id and token that no challenge was started for. Both are strings, so the pair fits
 * a JSON body as well as `URLSearchParams`, which writes the blank in the token as a plus sign.
 */
const neverGiven = { challengeId: randomUUID(), verificationToken: 'never given' };
const sms = { start: oneself, verify: { ...oneself, body: { ...neverGiven, code: '000000' } } };

/**
 * The key must match the route as it is registered: `GET ${SECURITY}` becomes "GET
 * /api/kelvo/v1/auth/account-security", and a path parameter stays as its pattern, as in
 * `:subjectId`. A route that is renamed has to be renamed here too.
 */
export const coreAccess: AccessCases = {
  'GET /api/me': oneself,
  'PATCH /api/me/profile': {
    ...oneself,
    body: { displayName: '老师', avatarUrl: null, defaultSubject: null, expectedVersion: 99 },
  },
  'GET /api/kelvo/v1/roster/accounts': oneself,
  'GET /api/kelvo/v2/school-foundation/context': oneself,

  [`GET ${SECURITY}`]: oneself,
  [`GET ${SECURITY}/sessions`]: oneself,
  [`POST ${SECURITY}/sessions/revoke`]: { ...oneself, body: { sessionId: randomUUID() } },
  [`PUT ${SECURITY}/login-preferences`]: { ...oneself, body: { rememberSession: true, autoLogoutMinutes: null } },
  [`POST ${AUTH}/email/bind-start`]: { ...oneself, body: { email: 'new@example.cn' } },
  [`POST ${AUTH}/phone/bind-send-code`]: { ...oneself, body: { phone } },
  [`POST ${AUTH}/phone/bind-verify`]: { ...oneself, body: { phone, code: '000000' } },
  [`POST ${AUTH}/phone/unbind`]: oneself,
  [`POST ${AUTH}/change-password`]: { ...oneself, body: { currentPassword: 'wrong', newPassword: 'too short' } },
  [`POST ${AUTH}/wechat/link/start`]: oneself,
  [`POST ${SECURITY}/reauth/wechat/start`]: oneself,
  [`POST ${SECURITY}/reauth/password`]: { ...oneself, body: { password: 'wrong' } },
  [`GET ${SECURITY}/reauth/status`]: { ...oneself, query: `?${new URLSearchParams(neverGiven)}` },
  [`POST ${SECURITY}/reauth/sms/start`]: sms.start,
  [`POST ${SECURITY}/reauth/sms/verify`]: sms.verify,
  [`POST ${AUTH}/platform/reauth/sms/start`]: sms.start,
  [`POST ${AUTH}/platform/reauth/sms/verify`]: sms.verify,

  [`GET ${INVITE}/profile`]: oneself,
  [`POST ${INVITE}/claim`]: { ...oneself, body: { code: 'NOBODY' } },
  [`POST ${INVITE}/bound`]: oneself,
  [`POST ${INVITE}/rewards/claim`]: oneself,
  'POST /api/kelvo/v1/telemetry/acquisition-attribution': { ...oneself, body: { first: {} } },

  [`GET ${SUBJECTS}`]: { for: 'ANYONE' },
  [`POST ${SUBJECTS}`]: { for: 'ADMINS', body: { code: 'DRAMA', name: '戏剧', shortName: null } },
  [`DELETE ${SUBJECTS}/:subjectId`]: { for: 'SCHOOL', body: { expectedVersion: 1, reason: '不再开设' } },

  'POST /api/me/deletion': { for: 'HOLDER', body: { confirmation: '删除账号', ...neverGiven } },
};
