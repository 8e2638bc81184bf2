/*
 * Registers two GET routes for operators: the funnels themselves and the people at one stage. Both
 * accept the same filters, so a list of people can be asked for with the very choices that gave
 * the funnel.
 */
import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { limitAndOffset } from '#service/paging.ts';
import { forOperators } from '../../../service/rights.ts';
import { FUNNEL_CHOICES, FUNNEL_OUTCOMES, FUNNEL_WINDOWS, USUAL_FUNNEL_WINDOW } from '../../contract/funnels.ts';
import { numberOf } from '../windows.ts';
import { funnelStageUsers, readFunnels } from './funnels.ts';

const FUNNELS = '/api/kelvo/v1/platform/funnels';

/**
 * A missing choice becomes 'ALL', while a value outside the keys is refused.
 */
const choiceOf = (choices: object) => z.enum(Object.keys(choices)).default('ALL');
const Filters = z.object({
  entryDays: numberOf(FUNNEL_WINDOWS, USUAL_FUNNEL_WINDOW),
  completionDays: numberOf(FUNNEL_WINDOWS, USUAL_FUNNEL_WINDOW),
  registrationMethod: choiceOf(FUNNEL_CHOICES.registrationMethod),
  plan: choiceOf(FUNNEL_CHOICES.plan),
  workspaceKind: choiceOf(FUNNEL_CHOICES.workspaceKind),
});
const Stage = limitAndOffset(100, 20).extend({
  funnelKey: z.string().max(64),
  stageKey: z.string().max(64),
  outcome: z.enum(FUNNEL_OUTCOMES).default('reached'),
});

export function funnelEndpoints(api: Api) {
  api.get(FUNNELS, { ...forOperators, query: Filters }, ({ db, query }) => readFunnels(db, query));
  api.get(`${FUNNELS}/users`, { ...forOperators, query: Stage.extend(Filters.shape) }, ({ db, query }) => {
    // The flat query is split again here. Whatever isn't named goes into the filters, so a new
    // field of Stage must be added to this line too.
    const { funnelKey, stageKey, outcome, limit, offset, ...filters } = query;
    return funnelStageUsers(db, filters, { funnelKey, stageKey, outcome, limit, offset });
  });
}
