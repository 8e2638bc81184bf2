/*
 * States who may call the endpoints for school units, as a table from method and path to the
 * expected caller and a request to send. Reading is open to anyone in every role, changing is for
 * the school. The ids in the paths come from a unit built for the purpose.
 */
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { buildUnit } from '../testing.ts';

const FOUNDATION = '/api/kelvo/v2/school-foundation';
const UNITS = `${FOUNDATION}/organization-units`;
const UNIT = `${UNITS}/:unitId`;
const AUTHORIZATION = `${FOUNDATION}/organization-unit-authorizations/:unitAuthorizationId`;

const reason = '不应生效的操作';
const draft = { kind: 'TEAM', code: 'NEW', name: '新工作组', managerTeacherProfileId: null, reason };
/**
 * The rows are freshly built, so version 1 is the current one; the inner quotes belong to the
 * header's format.
 */
const atFirst = { 'if-match': '"1"' };
/**
 * Shared by revoking, detaching and archiving, which take the same request; the version stands in
 * both the body and the header.
 */
const end = { for: 'SCHOOL', body: { expectedVersion: 1, reason }, headers: atFirst } as const;

/**
 * Values such as :profileId and :classId in a body are placeholders like those in the paths.
 */
export const unitAccess: AccessCases = {
  [`GET ${UNITS}`]: { for: 'ANYONE', inEveryRole: true },
  [`POST ${UNITS}`]: { for: 'SCHOOL', body: draft },
  [`PATCH ${UNIT}`]: { for: 'SCHOOL', body: { ...draft, code: 'OTHER' }, headers: atFirst },
  [`GET ${UNIT}/authorizations`]: { for: 'ANYONE', inEveryRole: true },
  [`POST ${UNIT}/authorizations`]: {
    for: 'SCHOOL',
    body: { teacherProfileId: ':profileId', access: 'MANAGE', reason },
  },
  [`PATCH ${AUTHORIZATION}`]: { for: 'SCHOOL', body: { access: 'MANAGE', reason }, headers: atFirst },
  [`POST ${AUTHORIZATION}/revoke`]: end,
  [`GET ${UNIT}/classes`]: { for: 'ANYONE', inEveryRole: true },
  [`POST ${UNIT}/classes`]: { for: 'SCHOOL', body: { classId: ':classId', reason } },
  [`POST ${FOUNDATION}/organization-unit-class-links/:unitClassLinkId/detach`]: end,
  [`POST ${UNIT}/archive`]: end,
};

/**
 * The homeroom teacher receives the authorization, with the default access of READ.
 */
export const unitIds = (db: Db, { accountId, classId, homeroom }: MadeClass) =>
  buildUnit(db, { accountId, classId }, homeroom);
