/*
 * Registers the routes by which editors and reviewers handle public resources, topics and
 * submissions. A route joins a right, the schemas of its input and a handler that leaves the work
 * to a neighbouring module. Steps on an existing resource or topic mostly carry the
 * `expectedVersion` of the caller, which `known` pairs with the id from the path. Routes that
 * change a resource read it again afterwards, so the answer shows the state after the step.
 * Reviewing, publishing and taking offline also need a proof token and run inside `confirmed`.
 */
import * as z from 'zod/mini';
import { listRecommendations } from '#community/service/recommendations/recommendations.ts';
import { trimmedText } from '#core/request/trimmed-text.ts';
import type { Db } from '#service/database/db.ts';
import type { Api } from '#service/endpoint.ts';
import { fail } from '#service/fail.ts';
import { limitAndOffset } from '#service/paging.ts';
import {
  LONGEST_REASON,
  newTopic,
  type PublicSubmission,
  SHORTEST_REASON,
  topicDraft,
} from '../../contract/content.ts';
import { dutyTemplateMapping, revisionTexts } from '../../contract/public-resources.ts';
import { confirmed, ProofToken } from '../proofs.ts';
import { permitted } from '../rights.ts';
import { resourceFigures } from './figures.ts';
import { mapDutyTemplate } from './map-duty-template.ts';
import { beginResource } from './public-resources.ts';
import { listResources, readResource, sendContentFile } from './read-resources.ts';
import { approve, offlineResource, reject } from './review.ts';
import { revise } from './revisions.ts';
import { takeStep } from './take-step.ts';
import { createTopic, listEligible, listTopics, publishTopic, saveDraft, takeTopicOffline } from './topics.ts';
import { contentFile, demandUpload, uploadFile } from './upload-file.ts';

const CONTENT = '/api/kelvo/v1/platform/content';
const RESOURCES = `${CONTENT}/resources`;
const RESOURCE = `${RESOURCES}/:publicResourceId`;
const TOPICS = `${CONTENT}/topics`;
const TOPIC = `${TOPICS}/:topicId`;
const SUBMISSIONS = `${CONTENT}/public-submissions`;

/**
 * Kept as a bare shape, so that a list can spread it into its query beside fields of its own.
 */
const page = limitAndOffset(100, 25).shape;
const version = { expectedVersion: z.int() };
const reason = trimmedText(LONGEST_REASON, 0);
/**
 * Rejecting and taking offline need at least SHORTEST_REASON characters; an approval uses `reason`
 * without this check.
 */
const demandedReason = reason.check(z.minLength(SHORTEST_REASON));
/**
 * Spread into the body of each step that runs through `confirmed`: the token goes into the deed,
 * the version into `known`.
 */
const proof = { ...version, proofToken: ProofToken };

const editors = permitted('canEditContent');
const reviewers = permitted('canReviewContent');
/** The use of a proof and how it went are kept by `confirmed`. */
const confirming = { ...reviewers, transaction: false } as const;

export function contentEndpoints(api: Api) {
  resourceEndpoints(api);
  topicEndpoints(api);
  api.get(SUBMISSIONS, editors, async ({ db }) => ({
    items: (await listRecommendations(db)) satisfies PublicSubmission[],
  }));
  api.get(
    `${SUBMISSIONS}/:submissionId`,
    { ...editors, params: z.object({ submissionId: z.uuid() }) },
    async (call) => {
      // The same list, narrowed to one id. An unknown id leaves it empty, so there is no first
      // entry and the 404 follows.
      const [submission] = await listRecommendations(call.db, call.params.submissionId);
      return submission ?? fail(404, 'NOT_FOUND', '推荐不存在，请刷新后查看');
    },
  );
}

function resourceEndpoints(api: Api) {
  const ofResource = { params: z.object({ publicResourceId: z.uuid() }) };
  // The id comes from the path alone, so a body cannot name another resource than the one in the
  // address.
  const known = ({ params, body }: { params: { publicResourceId: string }; body: { expectedVersion: number } }) => ({
    id: params.publicResourceId,
    expectedVersion: body.expectedVersion,
  });
  const editing = { ...editors, ...ofResource };

  // An unknown state does not fail the request: `reviewState=FOO` is caught, becomes undefined and
  // lists the resources of all states.
  const states = z.catch(z.optional(z.enum(['DRAFT', 'PENDING_REVIEW', 'REJECTED', 'APPROVED'])), undefined);
  const list = { ...editors, query: z.object({ ...page, reviewState: states }) };
  api.get(RESOURCES, list, ({ db, query }) => listResources(db, query));
  // Queries arrive as text, so the number is coerced before it is compared: '7' becomes 7 and
  // passes, '14' becomes 14 and is refused.
  const days = z.object({ days: z.pipe(z.coerce.number(), z.literal([7, 30])) });
  api.get(`${RESOURCES}/metrics`, { ...editors, query: days }, ({ db, query }) => resourceFigures(db, query.days));
  api.get(RESOURCE, editing, ({ db, params }) => readResource(db, params.publicResourceId));

  // A title and a category are enough to begin; the other texts can follow through the PATCH
  // below.
  const beginning = z.pick(revisionTexts, { title: true, category: true });
  api.post(RESOURCES, { ...editors, body: beginning }, async ({ db, ctx, body }) => {
    const { resourceId } = await beginResource(db, { ...body, createdBy: ctx.user.id });
    return readResource(db, resourceId);
  });
  const texts = z.extend(revisionTexts, version);
  api.patch(RESOURCE, { ...editing, body: texts }, async (call) => {
    // The version guards the step but is no text of the revision, so it is taken out before the
    // rest is handed on as the change.
    const { expectedVersion: _, ...change } = call.body;
    await takeStep(call.db, 'EDIT', known(call), change);
    return readResource(call.db, call.params.publicResourceId);
  });
  const step = { ...editing, body: z.object(version) };
  api.post(`${RESOURCE}/submit`, step, async (call) => {
    // Emptying `reviewReason` keeps words left from an earlier review from standing beside a
    // revision that is submitted anew.
    await takeStep(call.db, 'SUBMIT', known(call), { submittedBy: call.ctx.user.id, reviewReason: '' });
    return readResource(call.db, call.params.publicResourceId);
  });
  api.post(`${RESOURCE}/new-revision`, step, async (call) => {
    await revise(call.db, call.request.server.filesFolder, known(call), call.ctx.user.id);
    return readResource(call.db, call.params.publicResourceId);
  });

  api.post(
    `${RESOURCE}/files`,
    {
      ...editing,
      // This replaces the `right` that `editing` spreads in, so the editor's own check has to be
      // called here. Its result is not used: it can stop the upload only by throwing, and it must
      // come before `demandUpload`.
      right: async (call) => {
        editors.right(call);
        await demandUpload(call.db, call.params.publicResourceId, call.request);
      },
      body: contentFile,
      transaction: false,
      heavy: true,
    },
    async ({ db, request, params, body }) => {
      await uploadFile({ db, request }, params.publicResourceId, body);
      return readResource(db, params.publicResourceId);
    },
  );
  api.get(
    `${CONTENT}/files/:fileId/content`,
    { ...editors, params: z.object({ fileId: z.uuid() }), raw: true },
    ({ db, params, reply }) => sendContentFile(db, reply, params.fileId),
  );
  const template = z.object({ ...version, fileId: z.nullable(z.uuid()), mapping: z.nullable(dutyTemplateMapping) });
  // The handler reads a whole spreadsheet, so the route opens no transaction around it;
  // `mapDutyTemplate` opens two short ones of its own, before and after the reading.
  api.put(
    `${RESOURCE}/duty-template`,
    { ...editing, body: template, transaction: false, heavy: true },
    async (call) => {
      await mapDutyTemplate(call.db, call.request.server.filesFolder, known(call), call.body);
      return readResource(call.db, call.params.publicResourceId);
    },
  );

  // `decision` picks the schema. An approval must say whether a self-review was confirmed, where
  // false is valid input and goes on to `approve`; a rejection has no such field but needs the
  // longer reason.
  const review = z.discriminatedUnion('decision', [
    z.object({ ...proof, decision: z.literal('APPROVE'), reason, selfReviewConfirmed: z.boolean() }),
    z.object({ ...proof, decision: z.literal('REJECT'), reason: demandedReason }),
  ]);
  api.post(`${RESOURCE}/review`, { ...confirming, ...ofResource, body: review }, async (call) => {
    const { body, ctx, params } = call;
    // The proof is tied to the revision that is worked on, not to the resource, so a new revision
    // is another target. It is a function because that id must first be read from the database.
    const target = async (db: Db) => (await readResource(db, params.publicResourceId)).revision.id;
    const deed = {
      action: 'platform.content.review',
      proofToken: body.proofToken,
      target,
      reason: body.reason,
    } as const;
    // The decision has to use the `db` that `confirmed` passes in and not `call.db`, as this route
    // is registered without a transaction of its own.
    await confirmed(call, deed, async (db) => {
      const reviewerId = ctx.user.id;
      if (body.decision === 'REJECT') await reject(db, known(call), reviewerId, body.reason);
      else await approve(db, known(call), { reviewerId, selfReviewConfirmed: body.selfReviewConfirmed });
    });
    return readResource(call.db, params.publicResourceId);
  });
  const offline = z.object({ ...proof, reason: demandedReason });
  api.post(`${RESOURCE}/offline`, { ...confirming, ...ofResource, body: offline }, async (call) => {
    const { body, params, request } = call;
    const { proofToken, reason: why } = body;
    // Here the target is the resource itself, since going offline concerns the whole resource and
    // not one revision.
    const deed = {
      action: 'platform.content.offline',
      proofToken,
      target: params.publicResourceId,
      reason: why,
    } as const;
    // The reason is used twice: as part of the deed, and for the resource that goes offline.
    await confirmed(call, deed, (db) => offlineResource(db, request.server.filesFolder, known(call), why));
    return readResource(call.db, params.publicResourceId);
  });
}

function topicEndpoints(api: Api) {
  const ofTopic = { params: z.object({ topicId: z.uuid() }) };
  const known = ({ params, body }: { params: { topicId: string }; body: { expectedVersion: number } }) => ({
    id: params.topicId,
    expectedVersion: body.expectedVersion,
  });

  api.get(TOPICS, editors, async ({ db }) => ({ items: await listTopics(db) }));
  // A search that is left out becomes an empty text, so `listEligible` gets a string in either
  // case.
  const search = z.object({ ...page, query: z._default(trimmedText(100, 0), '') });
  api.get(`${TOPICS}/eligible-resources`, { ...editors, query: search }, ({ db, query }) => listEligible(db, query));
  api.post(TOPICS, { ...editors, body: newTopic }, ({ db, ctx, body }) => createTopic(db, body.title, ctx.user.id));
  // Unlike the PATCH of a resource, the body reaches `saveDraft` whole, with `expectedVersion`
  // still in it beside the same value in `known`.
  const draft = z.extend(topicDraft, version);
  api.patch(TOPIC, { ...editors, ...ofTopic, body: draft }, (call) =>
    saveDraft(call.db, known(call), call.body, call.ctx.user.id),
  );

  const publishing = z.object({ ...proof, selfReviewConfirmed: z.boolean() });
  api.post(`${TOPIC}/publish`, { ...confirming, ...ofTopic, body: publishing }, (call) => {
    const { proofToken, selfReviewConfirmed } = call.body;
    // Publishing a topic goes by the same action as the review of a resource, only with the topic
    // as its target. The body has no reason, so the deed has none.
    const deed = { action: 'platform.content.review', proofToken, target: call.params.topicId } as const;
    const review = { reviewerId: call.ctx.user.id, selfReviewConfirmed };
    return confirmed(call, deed, (db) => publishTopic(db, known(call), review));
  });
  const offline = z.object({ ...proof, reason: demandedReason });
  api.post(`${TOPIC}/offline`, { ...confirming, ...ofTopic, body: offline }, (call) => {
    const { proofToken, reason: why } = call.body;
    const deed = { action: 'platform.content.offline', proofToken, target: call.params.topicId, reason: why } as const;
    // The reason stays with the deed; `takeTopicOffline` does not receive it, unlike
    // `offlineResource`.
    return confirmed(call, deed, (db) => takeTopicOffline(db, known(call)));
  });
}
