import * as z from 'zod/mini';
import type { Db } from '#service/database/db.ts';
import type { Api } from '#service/endpoint.ts';
import { account, ofClass } from '#service/endpoint-options.ts';
import { demand } from '#service/rights.ts';
import { snakeCase } from '#service/snake-case.ts';
import { newHushGroveSession, newPetProfile, newPetRequest, petRequestReview } from '../../contract/class-pets.ts';
import { completeSession, startSession } from './hush-sessions.ts';
import { createProfile, createRequest, listCards, listProfiles, listRequests, reviewRequest } from './pets.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';

/** What the students' island game knows of their pets: the game is not part of the workbench. */
const listIslandPets = async () => [];

const LISTS: Record<string, (db: Db, classId: string) => Promise<Record<string, unknown>[]>> = {
  'pet-profiles': listProfiles,
  'pet-entitlements': listCards,
  'pet-requests': listRequests,
  'pet-island': listIslandPets,
};

export function petEndpoints(api: Api) {
  for (const [name, list] of Object.entries(LISTS)) {
    api.get(`${DAILY_WORK}/classes/:classId/${name}`, ofClass, async ({ db, ctx, params }) => {
      await demand(db, ctx, 'POINTS_RECORD', params);
      return (await list(db, params.classId)).map(snakeCase);
    });
  }

  api.post(`${DAILY_WORK}/pet-profiles`, { ...account, body: newPetProfile }, async ({ db, ctx, body }) => {
    await demand(db, ctx, 'POINTS_RECORD', body);
    await createProfile(db, body);
  });
  api.post(`${DAILY_WORK}/pet-requests`, { ...account, body: newPetRequest }, async ({ db, ctx, body }) => {
    await demand(db, ctx, 'POINTS_RECORD', body);
    await createRequest(db, body);
  });
  const review = { ...account, params: z.object({ requestId: z.uuid() }), body: petRequestReview };
  api.post(`${DAILY_WORK}/pet-requests/:requestId/review`, review, ({ db, ctx, params, body }) =>
    reviewRequest(db, ctx, params.requestId, body),
  );

  const starting = { ...ofClass, body: newHushGroveSession };
  api.post(`${DAILY_WORK}/classes/:classId/hush-grove/sessions`, starting, async ({ db, ctx, params, body }) => {
    await demand(db, ctx, 'POINTS_RECORD', params);
    return startSession(db, ctx, params.classId, body.durationMinutes);
  });
  const ofSession = { ...account, params: z.object({ sessionId: z.uuid() }) };
  api.post(`${DAILY_WORK}/hush-grove/sessions/:sessionId/complete`, ofSession, ({ db, ctx, params }) =>
    completeSession(db, ctx, params.sessionId),
  );
}
