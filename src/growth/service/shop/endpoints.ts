import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { account, ofClass } from '#service/endpoint-options.ts';
import { limitAndOffset } from '#service/paging.ts';
import { demand } from '#service/rights.ts';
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

export function shopEndpoints(api: Api) {
  api.get(`${DAILY_WORK}/classes/:classId/rewards`, ofClass, async ({ db, ctx, params }) => {
    await demand(db, ctx, 'POINTS_RECORD', params);
    return (await listRewards(db, params.classId)).map(snakeCase);
  });
  api.post(`${DAILY_WORK}/class-rewards`, { ...account, body: newClassReward }, async ({ db, ctx, body }) => {
    await demand(db, ctx, 'POINTS_RECORD', body);
    await createReward(db, ctx, body);
  });

  const query = limitAndOffset(MOST_REDEMPTIONS);
  api.get(`${DAILY_WORK}/classes/:classId/redemptions`, { ...ofClass, query }, async ({ db, ctx, params, query }) => {
    await demand(db, ctx, 'POINTS_RECORD', params);
    return (await listRedemptions(db, params.classId, query.limit)).map(snakeCase);
  });
  api.post(`${DAILY_WORK}/redemptions`, { ...account, body: newRedemption }, async ({ db, ctx, body }) => {
    await demand(db, ctx, 'POINTS_RECORD', body);
    await redeem(db, ctx, body);
  });
  const cancelling = { ...account, params: z.object({ redemptionId: z.uuid() }), body: redemptionCancelling };
  api.post(`${DAILY_WORK}/redemptions/:redemptionId/cancel`, cancelling, ({ db, ctx, params, body }) =>
    cancelRedemption(db, ctx, params.redemptionId, body),
  );

  api.get(`${DAILY_WORK}/classes/:classId/reward-schemes`, ofClass, async ({ db, ctx, params }) => {
    await demand(db, ctx, 'POINTS_RECORD', params);
    return (await listSchemes(db, ctx)).map(snakeCase);
  });
  api.post(`${DAILY_WORK}/reward-schemes`, { ...account, body: rewardSchemeDraft }, async ({ db, ctx, body }) => {
    await demand(db, ctx, 'POINTS_RECORD', body);
    await saveScheme(db, ctx, body);
  });
  const use = { ...account, params: z.object({ schemeId: z.uuid() }), body: rewardSchemeUse };
  api.post(`${DAILY_WORK}/reward-schemes/:schemeId/apply`, use, async ({ db, ctx, params, body }) => {
    await demand(db, ctx, 'POINTS_RECORD', body);
    await applyScheme(db, ctx, params.schemeId, body);
  });
}
