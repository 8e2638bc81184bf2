/*
 * Declares the HTTP endpoints for alert channels, rules and deliveries, all behind the right to
 * manage channels. The two reads answer straight from the database. Changes to channels and rules
 * go through confirmed with a deed, which names the action, its target and the proof from the
 * request's header, and do their work on the db that it hands them. Testing a channel asks for no
 * proof.
 */
import { desc } from 'drizzle-orm';
import type { FastifyRequest } from 'fastify';
import { z } from 'zod';
import type { Db } from '#service/database/db.ts';
import type { Api } from '#service/endpoint.ts';
import { fail } from '#service/fail.ts';
import { limitAndOffset } from '#service/paging.ts';
import { seemsOnThisMachine } from '#service/this-machine.ts';
import {
  ALERT_KINDS,
  ALERT_PROVIDERS,
  type AlertDeliveryList,
  type AlertProvider,
  DELIVERY_PAGE,
} from '../../contract/alerts.ts';
import { confirmed } from '../proofs.ts';
import { permitted } from '../rights.ts';
import { changeChannel, createChannel, readSettings, switchChannel } from './channels.ts';
import { demandOfficial } from './credentials.ts';
import { changeRule } from './rules.ts';
import { testChannel } from './send.ts';
import { alertDeliveries } from './tables.ts';

const ALERTS = '/api/kelvo/v1/platform/alerts';

const forAlerts = permitted('canManageChannels');
/**
 * Turns the endpoint's own transaction off. Changes use the db that confirmed passes in, and a
 * test can wait for an outside robot without one.
 */
const write = { ...forAlerts, transaction: false } as const;

const Name = z.string().trim().min(1).max(80);
/**
 * A signingSecret left out becomes an empty string here and undefined in robotOf, so no empty
 * secret is sealed.
 */
const Robot = z.object({
  provider: z.enum(Object.keys(ALERT_PROVIDERS) as AlertProvider[]),
  url: z.string().trim().min(1).max(500),
  signingSecret: z.string().max(200).default(''),
});
/**
 * A null channelId passes here, but changeRule accepts it just for a rule that is off.
 */
const Rule = z.object({
  channelId: z.uuid().nullable(),
  enabled: z.boolean(),
  threshold: z.number().int().min(1).max(1_000_000),
  errorRate: z.number().min(0.1).max(100),
});

/**
 * A missing header gives an empty token, not the text "undefined".
 */
const proofOf = ({ headers }: FastifyRequest) => String(headers['x-platform-action-proof'] ?? '');

/**
 * The address is checked before anything is sealed or stored, so a refused one leaves the
 * channel's robot as it was.
 */
function robotOf({ provider, url, signingSecret }: z.output<typeof Robot>, request: FastifyRequest) {
  demandOfficial(provider, url, seemsOnThisMachine(request));
  return { provider, address: url, secret: signingSecret || undefined };
}

export function alertEndpoints(api: Api) {
  api.get(`${ALERTS}/channels`, forAlerts, ({ db }) => readSettings(db));

  api.post(`${ALERTS}/channels`, { ...write, body: Robot.extend({ name: Name }) }, (call) => {
    const { name, ...robot } = call.body;
    // The channel has no id until createChannel makes one, so the proof is bound to the word
    // "new".
    const deed = { action: 'platform.channels.create', target: 'new', proofToken: proofOf(call.request) } as const;
    return confirmed(call, deed, (db) => createChannel(db, name, robotOf(robot, call.request)));
  });

  const ofChannel = { ...write, params: z.object({ channelId: z.uuid() }) };
  // A request is a switch, a new robot with its name, or a rename. { enabled, name } fits none:
  // both strict shapes meet a foreign key and the middle one lacks its url. Beside a full robot,
  // enabled is stripped, so the check for it below finds pure switches.
  const Change = z.union([
    z.strictObject({ enabled: z.boolean() }),
    Robot.extend({ name: Name }),
    z.strictObject({ name: Name }),
  ]);
  api.patch(`${ALERTS}/channels/:channelId`, { ...ofChannel, body: Change }, (call) => {
    const { channelId } = call.params;
    const deed = { action: 'platform.channels.update', target: channelId, proofToken: proofOf(call.request) } as const;
    return confirmed(call, deed, (db) => {
      if ('enabled' in call.body) return switchChannel(db, channelId, call.body.enabled);
      const robot = 'url' in call.body ? robotOf(call.body, call.request) : undefined;
      return changeChannel(db, channelId, { name: call.body.name, robot });
    });
  });

  // A robot that refuses or can't be reached is an ordinary answer, { ok: false }, not an HTTP
  // error.
  api.post(`${ALERTS}/channels/:channelId/test`, { ...ofChannel, heavy: true }, ({ db, params }) =>
    testChannel(db, params.channelId),
  );

  const ofRule = { ...write, params: z.object({ kind: z.string() }), body: Rule };
  api.put(`${ALERTS}/rules/:kind`, ofRule, (call) => {
    // Narrows the path's text to a known kind first, so an unknown one gets its 404 before any
    // proof is looked at.
    const kind = ALERT_KINDS.find((known) => known === call.params.kind);
    if (!kind) return fail(404, 'NOT_FOUND', '没有这项告警规则');
    const deed = { action: 'platform.rules.update', target: kind, proofToken: proofOf(call.request) } as const;
    return confirmed(call, deed, (db) => changeRule(db, kind, call.body));
  });

  const page = { ...forAlerts, query: limitAndOffset(DELIVERY_PAGE) };
  api.get(`${ALERTS}/deliveries`, page, ({ db, query }) => listDeliveries(db, query));
}

async function listDeliveries(
  db: Db,
  { limit, offset }: { limit: number; offset: number },
): Promise<AlertDeliveryList> {
  // Newest first, as the ids count up. The total below counts all deliveries, not just this page.
  const rows = await db.select().from(alertDeliveries).orderBy(desc(alertDeliveries.id)).limit(limit).offset(offset);
  return {
    items: rows.map(({ id, kind, event, channelId, status, attempts, createdAt, sentAt, reason }) => ({
      id,
      kind,
      event,
      channel_id: channelId,
      status,
      attempts,
      created_at: createdAt.toISOString(),
      sent_at: sentAt?.toISOString() ?? null,
      reason,
    })),
    total: await db.$count(alertDeliveries),
  };
}
