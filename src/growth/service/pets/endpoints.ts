/*
 * Binds the pet and quiet-time routes to the functions that do the work. Where the path or the
 * body names a class, the route options carry the POINTS_RECORD right for it. Where only the id of
 * a request or session is known, the route asks for an account, and the called function demands
 * the right once it has read the row.
 */
import * as z from 'zod/mini';
import type { Db } from '#service/database/db.ts';
import type { Api } from '#service/endpoint.ts';
import { account, inClass, inClassOf } from '#service/endpoint-options.ts';
import { snakeCase } from '#service/snake-case.ts';
import { newHushGroveSession, newPetProfile, newPetRequest, petRequestReview } from '../../contract/class-pets.ts';
import { completeSession, startSession } from './hush-sessions.ts';
import { createProfile, createRequest, listCards, listProfiles, listRequests, reviewRequest } from './pets.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';

/** What the students' island game knows of their pets: the game is not part of the workbench. */
const listIslandPets = async () => [];

/**
 * The key is the last part of the path, so a new entry here is a new GET route under the class.
 */
const LISTS: Record<string, (db: Db, classId: string) => Promise<Record<string, unknown>[]>> = {
  'pet-profiles': listProfiles,
  'pet-entitlements': listCards,
  'pet-requests': listRequests,
  'pet-island': listIslandPets,
};
const forRecorders = inClassOf('body', 'POINTS_RECORD');

export function petEndpoints(api: Api) {
  for (const [name, list] of Object.entries(LISTS)) {
    // The lists return camelCase rows; snakeCase is applied to each row on the way out.
    api.get(`${DAILY_WORK}/classes/:classId/${name}`, inClass('POINTS_RECORD'), async ({ db, params }) =>
      (await list(db, params.classId)).map(snakeCase),
    );
  }

  api.post(`${DAILY_WORK}/pet-profiles`, { ...forRecorders, body: newPetProfile }, ({ db, body }) =>
    createProfile(db, body),
  );
  api.post(`${DAILY_WORK}/pet-requests`, { ...forRecorders, body: newPetRequest }, ({ db, body }) =>
    createRequest(db, body),
  );
  // The path names no class, so no class right can stand here; reviewRequest finds the class
  // through the request.
  const review = { ...account, params: z.object({ requestId: z.uuid() }), body: petRequestReview };
  api.post(`${DAILY_WORK}/pet-requests/:requestId/review`, review, ({ db, ctx, params, body }) =>
    reviewRequest(db, ctx, params.requestId, body),
  );

  const starting = { ...inClass('POINTS_RECORD'), body: newHushGroveSession };
  api.post(`${DAILY_WORK}/classes/:classId/hush-grove/sessions`, starting, ({ db, ctx, params, body }) =>
    startSession(db, ctx, params.classId, body.durationMinutes),
  );
  // As with the review, completeSession demands the right after it has read the session.
  const ofSession = { ...account, params: z.object({ sessionId: z.uuid() }) };
  api.post(`${DAILY_WORK}/hush-grove/sessions/:sessionId/complete`, ofSession, ({ db, ctx, params }) =>
    completeSession(db, ctx, params.sessionId),
  );
}
