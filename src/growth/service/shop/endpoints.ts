/*
 * Binds the shop routes to rewards, redemptions and schemes. Routes that name a class in path or
 * body carry the POINTS_RECORD right for it in their options. Cancelling knows only the
 * redemption, so there the right is demanded by the called function. Lists pass through snakeCase
 * row by row.
 */
import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { account, inClass, inClassOf } from '#service/endpoint-options.ts';
import { limitAndOffset } from '#service/paging.ts';
import { snakeCase } from '#service/snake-case.ts';
import {
  newClassReward,
  newRedemption,
  redemptionCancelling,
  rewardSchemeDraft,
  rewardSchemeUse,
} from '../../contract/class-shop.ts';
import { cancelRedemption, listRedemptions, redeem } from './redemptions.ts';
import { applyScheme, listSchemes, saveScheme } from './reward-schemes.ts';
import { createReward, listRewards } from './rewards.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';
const MOST_REDEMPTIONS = 100;
const forRecorders = inClassOf('body', 'POINTS_RECORD');

export function shopEndpoints(api: Api) {
  api.get(`${DAILY_WORK}/classes/:classId/rewards`, inClass('POINTS_RECORD'), async ({ db, params }) =>
    (await listRewards(db, params.classId)).map(snakeCase),
  );
  api.post(`${DAILY_WORK}/class-rewards`, { ...forRecorders, body: newClassReward }, ({ db, ctx, body }) =>
    createReward(db, ctx, body),
  );

  const query = limitAndOffset(MOST_REDEMPTIONS);
  // The limit from the query becomes the row limit of the list, which starts with the newest.
  api.get(
    `${DAILY_WORK}/classes/:classId/redemptions`,
    { ...inClass('POINTS_RECORD'), query },
    async ({ db, params, query }) => (await listRedemptions(db, params.classId, query.limit)).map(snakeCase),
  );
  api.post(`${DAILY_WORK}/redemptions`, { ...forRecorders, body: newRedemption }, ({ db, ctx, body }) =>
    redeem(db, ctx, body),
  );
  // Only an account is asked for here; cancelRedemption reads the class from the redemption and
  // demands the right for it.
  const cancelling = { ...account, params: z.object({ redemptionId: z.uuid() }), body: redemptionCancelling };
  api.post(`${DAILY_WORK}/redemptions/:redemptionId/cancel`, cancelling, ({ db, ctx, params, body }) =>
    cancelRedemption(db, ctx, params.redemptionId, body),
  );

  // The class in the path only decides on the right. The list itself depends on the user and is
  // the same for each class of the account.
  api.get(`${DAILY_WORK}/classes/:classId/reward-schemes`, inClass('POINTS_RECORD'), async ({ db, ctx }) =>
    (await listSchemes(db, ctx)).map(snakeCase),
  );
  api.post(`${DAILY_WORK}/reward-schemes`, { ...forRecorders, body: rewardSchemeDraft }, ({ db, ctx, body }) =>
    saveScheme(db, ctx, body),
  );
  // The right is asked for the class in the body, which receives the rewards. Whether the scheme
  // is the user's own is settled in applyScheme.
  const use = { ...forRecorders, params: z.object({ schemeId: z.uuid() }), body: rewardSchemeUse };
  api.post(`${DAILY_WORK}/reward-schemes/:schemeId/apply`, use, ({ db, ctx, params, body }) =>
    applyScheme(db, ctx, params.schemeId, body),
  );
}
