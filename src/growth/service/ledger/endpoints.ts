/*
 * Declares the HTTP routes for growth evaluations, balances and rules. Each route joins an access
 * option with schemas for its input, and its handler passes the checked values on to the ledger
 * functions. The reads turn their rows into snake case on the way out. Where a request carries a
 * class, the option checks the right for it; where it carries only the id of an entry or a rule,
 * the called function gets the context to work with.
 */
import type { FastifyRequest } from 'fastify';
import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { account, inClass, inClassOf, ofStudent } from '#service/endpoint-options.ts';
import { limitAndOffset } from '#service/paging.ts';
import { snakeCase } from '#service/snake-case.ts';
import {
  ENTRY_VERSION,
  type GrowthEvaluationBatchBody,
  growthBalancePeriods,
  growthEvaluationBatch,
  growthReversal,
} from '../../contract/growth-ledger.ts';
import { growthRuleDraft, isTemplateRuleKey } from '../../contract/growth-rules.ts';
import { readBalances } from './balances.ts';
import { recordEvaluations, reverseEvaluation } from './evaluations.ts';
import { readEntries, summariseRules } from './read-ledger.ts';
import { changeRule, createRule, listRules, retireRule } from './rules.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';
const ofClass = { classId: z.uuid() };
const MOST_ENTRIES = 100;

export function ledgerEndpoints(api: Api) {
  ruleEndpoints(api);

  // Sent again on a later day an evaluation says when it was, and its rule may have been made anew.
  const sameWhen = ({ classId, studentIds }: GrowthEvaluationBatchBody) => [classId, studentIds];
  // The body holds the class id, so `inClassOf` is pointed there; the reads further down point it
  // at the query.
  const recording = { ...inClassOf('body', 'POINTS_RECORD'), body: growthEvaluationBatch, sameWhen };
  api.post(`${DAILY_WORK}/growth-evaluations::batch`, recording, ({ db, ctx, body }) =>
    recordEvaluations(db, ctx, body),
  );
  // The request names an entry but no class, so `reverseEvaluation` demands the right itself once
  // it has loaded the entry.
  const reversal = { ...account, params: z.object({ entryId: z.uuid() }), body: growthReversal };
  api.post(`${DAILY_WORK}/growth-evaluations/:entryId/reverse`, reversal, ({ db, ctx, params, body }) =>
    reverseEvaluation(db, ctx, params.entryId, body),
  );

  // `query` stands last so that it wins over a key of that name from the options spread before it.
  const entries = {
    ...ofStudent,
    ...inClassOf('query', 'POINTS_RECORD'),
    query: limitAndOffset(MOST_ENTRIES).extend(ofClass),
  };
  api.get(`${DAILY_WORK}/students/:studentId/growth-transactions`, entries, async ({ db, params, query }) => {
    const rows = await readEntries(db, { ...params, ...query }, query.limit);
    // Three fields that `readEntries` also selects are taken out of this answer. The version is a
    // constant, and a reversal has to send it back as `expectedVersion`.
    return rows.map(({ id, dimensionKey: _, isReversed: _is, evaluatorName: _by, ...row }) =>
      snakeCase({ evaluationId: id, ...row, version: ENTRY_VERSION }),
    );
  });

  // Query values arrive as text: `30` becomes 30, a missing value becomes 90, and 0 or 1.5 is
  // refused.
  const sinceDays = z.coerce.number().int().min(1).max(3660).default(90);
  const summary = {
    ...inClassOf('query', 'POINTS_RECORD'),
    query: z.object({ ...ofClass, studentId: z.uuid(), sinceDays }),
  };
  api.get(`${DAILY_WORK}/growth-evaluation-summary`, summary, async ({ db, query }) =>
    (await summariseRules(db, query, query.sinceDays)).map(snakeCase),
  );

  // Leaving `period` out asks for the balance of all time, the one from which redemptions are
  // subtracted.
  const balances = {
    ...inClass('POINTS_RECORD'),
    query: z.object({ period: z.enum(growthBalancePeriods).optional() }),
  };
  api.get(`${DAILY_WORK}/classes/:classId/growth-balances`, balances, async ({ db, ctx, params, query }) =>
    (await readBalances(db, ctx.account.timeZone, params.classId, query.period)).map(snakeCase),
  );
}

function ruleEndpoints(api: Api) {
  // Compared as text, because turning it into a boolean would make the word `false` true.
  const listing = z.object({ ...ofClass, includeRetired: z.enum(['true', 'false']).default('false') });
  api.get(
    `${DAILY_WORK}/growth-rules`,
    { ...inClassOf('query', 'POINTS_RECORD'), query: listing },
    async ({ db, query }) => (await listRules(db, query.classId, query.includeRetired === 'true')).map(snakeCase),
  );

  // Asked twice for one request: as the route's `isRepeatable`, and in the handler to tell
  // `createRule` that a built-in tag is behind it.
  const asksForTemplate = ({ headers }: FastifyRequest) => isTemplateRuleKey(headers['idempotency-key']);
  const saving = { ...inClassOf('body', 'POINTS_RECORD'), body: growthRuleDraft, isRepeatable: asksForTemplate };
  api.post(`${DAILY_WORK}/growth-rules`, saving, async ({ db, ctx, body, request }) => {
    // One route creates and changes. A body with a version changes the rule that has it, and the
    // version is split off because it is no part of the rule.
    const { expectedVersion, ...rule } = body;
    if (expectedVersion) return changeRule(db, ctx, rule, expectedVersion);
    return createRule(db, ctx, rule, asksForTemplate(request));
  });

  const ofRule = { ...account, params: z.object({ ruleId: z.uuid() }) };
  api.delete(`${DAILY_WORK}/growth-rules/:ruleId`, ofRule, ({ db, ctx, params }) => retireRule(db, ctx, params.ruleId));
}
