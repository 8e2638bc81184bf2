/*
 * Maps console routes to the group that may call them, with a request body where the case has one.
 * The routes of people, content and analytics come from maps of their own and are spread into this
 * one. `consoleIds` supplies ids for placeholders in the paths, taking the user from the class
 * that was made and a random id for the channel.
 */
import { randomUUID } from 'node:crypto';
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { analyticsAccess } from '../analytics/service/access-cases.ts';
import { peopleAccess } from './people/access-cases.ts';
import { contentAccess, contentIds } from './public-resources/access-cases.ts';

const P = '/api/kelvo/v1/platform';

const proofToken = 'never given';
/**
 * The challenge id is random, so it belongs to no challenge that was really begun.
 */
const binding = {
  challengeId: randomUUID(),
  verificationToken: 'never given',
  action: 'platform.members.add',
  target: '1',
};

/**
 * What the cases name besides the class. `:grantId` is that of a class officer, no session of the console: whoever has
 * the right is told that it doesn't exist.
 */
export const consoleIds = async (_db: Db, { homeroom }: MadeClass) => ({
  ...contentIds,
  channelId: randomUUID(),
  userId: String(homeroom.userId),
});

/**
 * The domain ending `.test` is reserved for tests, so this address leads to no real robot.
 */
const robot = { name: '值班群', provider: 'feishu', url: 'https://robot.test/' };
/**
 * Disabled on purpose: an enabled rule without a working channel is refused, as the alert tests
 * show.
 */
const rule = { channelId: null, enabled: false, threshold: 20, errorRate: 5 };

/**
 * A key is the method, a space and the path with its placeholders. The spread maps come last, so
 * an equal key in one of them would silently replace the entry written here.
 */
export const consoleAccess: AccessCases = {
  [`GET ${P}/access`]: { for: 'OPERATORS', opensConsole: true },
  [`POST ${P}/reauth/bind`]: { for: 'OPERATORS', opensConsole: true, body: binding },
  [`POST ${P}/security/grant`]: { for: 'OPERATORS', opensConsole: true, body: { proofToken } },
  [`GET ${P}/security`]: { for: 'OPERATOR_ADMINS' },
  [`PATCH ${P}/security`]: { for: 'OPERATOR_ADMINS', body: { sessionHours: 4, proofToken } },
  [`GET ${P}/security/sessions`]: { for: 'OPERATOR_ADMINS' },
  [`GET ${P}/security/audit`]: { for: 'OPERATOR_ADMINS' },
  [`GET ${P}/members`]: { for: 'OPERATOR_ADMINS' },
  [`GET ${P}/members/candidates`]: { for: 'OPERATOR_ADMINS' },
  [`POST ${P}/members`]: { for: 'OPERATOR_ADMINS', body: { userId: 1, role: 'admin', proofToken } },
  [`PATCH ${P}/members/:userId`]: { for: 'OPERATOR_ADMINS', body: { role: 'admin', proofToken } },
  [`DELETE ${P}/members/:userId`]: { for: 'OPERATOR_ADMINS', body: { proofToken } },
  [`GET ${P}/alerts/channels`]: { for: 'OPERATOR_ADMINS' },
  [`POST ${P}/alerts/channels`]: { for: 'OPERATOR_ADMINS', body: robot },
  [`PATCH ${P}/alerts/channels/:channelId`]: { for: 'OPERATOR_ADMINS', body: { enabled: true } },
  [`POST ${P}/alerts/channels/:channelId/test`]: { for: 'OPERATOR_ADMINS', body: {} },
  [`PUT ${P}/alerts/rules/:kind`]: { for: 'OPERATOR_ADMINS', body: rule },
  [`GET ${P}/alerts/deliveries`]: { for: 'OPERATOR_ADMINS' },
  [`DELETE ${P}/security/sessions/:grantId`]: { for: 'OPERATOR_ADMINS', body: { proofToken } },
  ...peopleAccess,
  ...contentAccess,
  ...analyticsAccess,
};
