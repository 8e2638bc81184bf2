/*
 * Lists the roster's endpoints with the group each one is for and, where needed, a sample body,
 * query or file to call it with. In the entries written out here, TEACHERS stands only on reads,
 * while changes to an existing class or student are for LEADERS, as are the more private reads
 * such as the profile, its access log and guardian links. HOLDER marks the two paths that carry a
 * :token. The cases for student import are kept in their own module and spread in at the end.
 */
import type { AccessCases } from '#service/access-cases.ts';
import { PIXEL } from '#service/testing.ts';
import { PROFILE_CONFIRMATION, SEATING_PROFILE_CONFIRMATION } from '../contract/private-profile.ts';
import { studentImportAccess } from './student-import/access-cases.ts';
import { buildSeatPlan } from './testing.ts';

const ROSTER = '/api/kelvo/v1/roster';
/**
 * The parameter names matter beyond the path: bodies and queries below use the same :classId and
 * :studentId as values.
 */
const CLASS = `${ROSTER}/classes/:classId`;
const STUDENT = `${ROSTER}/students/:studentId`;
/**
 * Guardian links and invites sit under this prefix instead of the roster's, though their cases are
 * listed here.
 */
const DAILY_WORK = '/api/kelvo/v1/daily-work';
/**
 * One text for every entry that needs a reason, and also the purpose in both unlock requests that
 * have a body. It says that the operation should not take effect.
 */
const reason = '不应生效的操作';

/**
 * Each key is the method, a space and the path pattern, so the PATCH and the GET of one path are
 * separate entries. A repeated key raises no error: the later entry replaces the earlier one, and
 * studentImportAccess, spread last, would win over anything above it. A new endpoint needs its own
 * line, with a body complete enough that a refusal comes from the caller's rights and not from a
 * missing field.
 */
export const rosterAccess: AccessCases = {
  [`GET ${ROSTER}/classes`]: { for: 'ANYONE' },
  [`POST ${ROSTER}/classes`]: { for: 'ANYONE', body: { name: '自己的班', code: '2026-自己的班' } },
  [`GET ${CLASS}/context`]: { for: 'TEACHERS' },
  [`PATCH ${CLASS}`]: { for: 'LEADERS', body: { name: '新名称', expectedVersion: 1 } },
  [`POST ${CLASS}/archive`]: { for: 'LEADERS', body: { expectedVersion: 1, reason } },
  [`POST ${CLASS}/delete`]: { for: 'LEADERS', body: { expectedVersion: 1 } },
  [`GET ${ROSTER}/classes-recycle-bin`]: { for: 'ANYONE' },
  [`POST ${CLASS}/restore`]: { for: 'LEADERS', body: { expectedVersion: 1 } },
  [`POST ${CLASS}/purge`]: { for: 'LEADERS', body: { expectedVersion: 1 } },

  [`GET ${CLASS}/students`]: { for: 'TEACHERS' },
  'GET /api/kelvo/v1/student-profile/classes/:classId/roster-overview': { for: 'TEACHERS' },
  [`PATCH ${CLASS}/students/:studentId/class-positions`]: {
    for: 'LEADERS',
    body: { expectedMembershipVersion: 1, classPositions: ['班长'] },
  },
  [`GET ${STUDENT}`]: { for: 'TEACHERS' },
  [`PATCH ${STUDENT}/basic-info`]: { for: 'LEADERS', body: { expectedVersion: 1, dormitory: '301' } },
  [`POST ${STUDENT}/transfer`]: {
    for: 'LEADERS',
    body: { targetClassId: ':classId', expectedStudentVersion: 1, expectedMembershipVersion: 1, reason },
  },
  [`POST ${STUDENT}/archive`]: { for: 'LEADERS', body: { expectedStudentVersion: 1, reason } },
  [`POST ${STUDENT}/restore`]: {
    for: 'LEADERS',
    body: { targetClassId: ':classId', expectedStudentVersion: 1, reason },
  },
  [`POST ${STUDENT}/permanent-delete`]: {
    for: 'LEADERS',
    body: { expectedStudentVersion: 1, confirmationName: '保密同学' },
  },

  [`GET ${ROSTER}/student-avatars`]: { for: 'ANYONE', query: '?studentIds=:studentId' },
  [`GET ${STUDENT}/avatar`]: { for: 'TEACHERS' },
  [`GET ${STUDENT}/avatar/content`]: { for: 'TEACHERS' },
  [`PUT ${STUDENT}/avatar/content`]: { for: 'LEADERS', file: PIXEL },
  [`PATCH ${STUDENT}/avatar`]: {
    for: 'LEADERS',
    body: { randomSeed: null, useRealAvatar: false, clearCustomAvatar: true },
  },

  [`GET ${DAILY_WORK}/students/:studentId/guardian-links`]: { for: 'LEADERS' },
  [`GET ${DAILY_WORK}/students/:studentId/guardian-invites`]: { for: 'LEADERS' },
  [`POST ${DAILY_WORK}/guardian-invites`]: {
    for: 'LEADERS',
    body: { studentId: ':studentId', relation: '家长', visibleScopes: ['growth'], expiresInHours: 24 },
  },
  [`POST ${DAILY_WORK}/guardian-invites/:inviteId/revoke`]: { for: 'LEADERS', body: { expectedVersion: 1, reason } },
  [`POST ${DAILY_WORK}/student-guardian-links/:linkId/revoke`]: {
    for: 'LEADERS',
    body: { expectedVersion: 1, reason },
  },

  [`GET ${STUDENT}/profile/summary`]: { for: 'TEACHERS' },
  [`POST ${STUDENT}/profile/unlock`]: {
    for: 'LEADERS',
    body: { purpose: reason, confirmation: PROFILE_CONFIRMATION },
  },
  [`GET ${STUDENT}/profile`]: { for: 'LEADERS' },
  [`PATCH ${STUDENT}/profile`]: {
    for: 'LEADERS',
    body: {
      expectedVersion: 0,
      reason,
      observations: [{ dimensionKey: 'height_cm', value: 150, observedAt: '2026-09-01T00:00:00Z', confidence: null }],
    },
  },
  [`GET ${ROSTER}/students/profile-access/:token/status`]: { for: 'HOLDER' },
  [`POST ${ROSTER}/students/profile-access/:token/confirm`]: { for: 'HOLDER' },
  [`POST ${STUDENT}/profile-access/unlock`]: { for: 'LEADERS' },
  [`GET ${STUDENT}/private-detail`]: { for: 'LEADERS', query: '?token=x' },
  [`GET ${CLASS}/profile-access-log`]: { for: 'LEADERS' },
  [`POST ${CLASS}/seating-profile/unlock`]: {
    for: 'LEADERS',
    body: { purpose: reason, confirmation: SEATING_PROFILE_CONFIRMATION },
  },
  [`GET ${CLASS}/seating-profile/snapshot`]: { for: 'LEADERS' },
  [`GET ${CLASS}/seating-plan`]: { for: 'TEACHERS' },
  [`PUT ${CLASS}/seating-plan`]: { for: 'LEADERS', body: { expectedVersion: 0, plan: buildSeatPlan([':studentId']) } },

  ...studentImportAccess,
};
