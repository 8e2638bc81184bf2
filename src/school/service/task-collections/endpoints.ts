/*
 * Binds the routes of the task collections to the functions that read and change them. A write
 * first runs its change and then `readCollection` on the same `db`, so the answer already carries
 * the raised version that the next write must name, and the actions now allowed. Records,
 * documents and outcomes arrive with bodies of their own and all end in `appendEntry` as one
 * shape.
 */
import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { account, inAccount } from '#service/endpoint-options.ts';
import { limitAndOffset } from '#service/paging.ts';
import {
  COLLECTION_KINDS,
  collectionTransition,
  newDocument,
  newOutcome,
  newParticipant,
  newRecord,
  newTaskCollection,
} from '../../contract/task-collections.ts';
import { addParticipant, appendEntry, createCollection, moveCollection } from './change-collections.ts';
import { listCollections, readCollection } from './read-collections.ts';

const COLLECTIONS = '/api/kelvo/v1/task-collections';
const COLLECTION = `${COLLECTIONS}/:collectionId`;
/**
 * Left out, `kind` puts no condition on the list.
 */
const listed = limitAndOffset(100).extend({ kind: z.enum(COLLECTION_KINDS).optional() });

/** Every write answers with the whole as it is then. */
export function taskCollectionEndpoints(api: Api) {
  api.get(COLLECTIONS, { ...account, query: listed }, ({ db, ctx, query }) => listCollections(db, ctx, query));
  // Whoever may make a class may gather students.
  api.post(COLLECTIONS, { ...inAccount('CLASS_CREATE'), body: newTaskCollection }, async ({ db, ctx, body }) =>
    readCollection(db, ctx, await createCollection(db, ctx, body)),
  );

  // Shared by the routes below: `collectionId` has to be a UUID, as the column it is compared with
  // is one.
  const one = { ...account, params: z.object({ collectionId: z.uuid() }) };
  api.get(COLLECTION, one, ({ db, ctx, params }) => readCollection(db, ctx, params.collectionId));
  api.post(`${COLLECTION}/transition`, { ...one, body: collectionTransition }, async ({ db, ctx, params, body }) => {
    await moveCollection(db, ctx, params.collectionId, body);
    return readCollection(db, ctx, params.collectionId);
  });
  api.post(`${COLLECTION}/participants`, { ...one, body: newParticipant }, async ({ db, ctx, params, body }) => {
    await addParticipant(db, ctx, params.collectionId, body);
    return readCollection(db, ctx, params.collectionId);
  });
  api.post(`${COLLECTION}/records`, { ...one, body: newRecord }, async ({ db, ctx, params, body }) => {
    const { expectedVersion, phase, content } = body;
    // A phase given here is kept on the entry even when the collection is in another.
    await appendEntry(db, ctx, params.collectionId, expectedVersion, { type: 'RECORD', phase, text: content });
    return readCollection(db, ctx, params.collectionId);
  });
  api.post(`${COLLECTION}/documents`, { ...one, body: newDocument }, async ({ db, ctx, params, body }) => {
    // Titles and the content of a record are stored in the one column `text`; `readCollection`
    // gives them their names back.
    const { expectedVersion, title: text, kind } = body;
    await appendEntry(db, ctx, params.collectionId, expectedVersion, { type: 'DOCUMENT', text, kind });
    return readCollection(db, ctx, params.collectionId);
  });
  api.post(`${COLLECTION}/outcomes`, { ...one, body: newOutcome }, async ({ db, ctx, params, body }) => {
    const { expectedVersion, title: text, kind } = body;
    // The status is set here, not taken from the body; records and documents are stored without
    // one.
    const outcome = { type: 'OUTCOME', text, kind, status: '待审核' } as const;
    await appendEntry(db, ctx, params.collectionId, expectedVersion, outcome);
    return readCollection(db, ctx, params.collectionId);
  });
}
