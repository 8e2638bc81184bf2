/*
 * Registers the HTTP routes for duty rosters and their snapshots, checks the shape of what comes
 * in and passes it to the service functions. Where a request names the class, in its query or
 * body, the right is checked by the route options. Where it names just a roster or a snapshot, the
 * route asks for an account, and the service function looks up the class and demands the right
 * itself.
 */
import * as z from 'zod/mini';
import type { Api } from '#service/endpoint.ts';
import { inClassOf } from '#service/endpoint-options.ts';
import { ifMatchVersion } from '#service/if-match.ts';
import {
  dutyRosterGrid,
  dutyRosterSnapshotChange,
  newDutyRoster,
  newDutyRosterFromResource,
  newDutyRosterSnapshot,
} from '../../contract/duty-roster.ts';
import { createDutyRoster, createDutyRosterFromResource, readDutyContext, saveDutyGrid } from './rosters.ts';
import {
  applyDutySnapshot,
  createDutySnapshot,
  deleteDutySnapshot,
  listDutySnapshots,
  renameDutySnapshot,
} from './snapshots.ts';

const DUTY = '/api/kelvo/v1/duty-rosters';
const ONE_SNAPSHOT = `${DUTY}/snapshots/:snapshotId`;

const access = 'account';
const query = z.object({ classId: z.uuid() });
/**
 * A snapshot id does not tell the class, so the right can't be checked here. Any function put
 * behind these options has to demand it, as editableSnapshot does for the present three.
 */
const ofSnapshot = { access, params: z.object({ snapshotId: z.uuid() }) } as const;
/**
 * The first argument tells where classId is found: reading routes carry it in the query, creating
 * routes in the body.
 */
const forViewers = inClassOf('query', 'MEMBER_VIEW');
const forManagers = inClassOf('body', 'CLASS_WORK_MANAGE');

export function dutyEndpoints(api: Api) {
  api.get(`${DUTY}/context`, { ...forViewers, query }, ({ db, query }) => readDutyContext(db, query.classId));
  api.post(`${DUTY}/rosters`, { ...forManagers, body: newDutyRoster }, ({ db, ctx, body }) =>
    createDutyRoster(db, ctx, body),
  );
  api.post(`${DUTY}/rosters/from-resource`, { ...forManagers, body: newDutyRosterFromResource }, ({ db, ctx, body }) =>
    createDutyRosterFromResource(db, ctx, body),
  );
  const params = z.object({ rosterId: z.uuid() });
  // The expected version travels in the If-Match header and not in the body, so the body is the
  // grid alone.
  api.put(`${DUTY}/rosters/:rosterId/grid`, { access, params, body: dutyRosterGrid }, (call) =>
    saveDutyGrid(call.db, call.ctx, call.params.rosterId, ifMatchVersion(call.request), call.body),
  );

  api.get(`${DUTY}/snapshots`, { ...forViewers, query }, ({ db, query }) => listDutySnapshots(db, query.classId));
  api.post(`${DUTY}/snapshots`, { ...forManagers, body: newDutyRosterSnapshot }, ({ db, ctx, body }) =>
    createDutySnapshot(db, ctx, body),
  );
  api.patch(ONE_SNAPSHOT, { ...ofSnapshot, body: dutyRosterSnapshotChange }, ({ db, ctx, params, body }) =>
    renameDutySnapshot(db, ctx, params.snapshotId, body.name),
  );
  api.delete(ONE_SNAPSHOT, ofSnapshot, ({ db, ctx, params }) => deleteDutySnapshot(db, ctx, params.snapshotId));
  // The version in If-Match is that of the class's roster, which gets changed, and not one of the
  // snapshot.
  api.post(`${ONE_SNAPSHOT}/apply`, ofSnapshot, ({ db, ctx, params, request }) =>
    applyDutySnapshot(db, ctx, params.snapshotId, ifMatchVersion(request)),
  );
}
