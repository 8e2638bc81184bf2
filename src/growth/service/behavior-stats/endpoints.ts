/*
 * Serves the behaviour statistics of a class as one versioned document that is read and replaced
 * as a whole. Both routes require the right to record points, and both answer through `readStats`.
 */
import { getDocument, putDocument } from '#service/documents.ts';
import type { Api, Asked } from '#service/endpoint.ts';
import { ofClass } from '#service/endpoint-options.ts';
import { demand } from '#service/rights.ts';
import {
  type BehaviorStatsResult,
  type BehaviorStatsState,
  behaviorStatsSave,
  noBehaviorStats,
} from '../../contract/behavior-stats.ts';

const PATH = '/api/kelvo/v1/daily-work/classes/:classId/behavior-stats';
type OfClass = Asked<'account', undefined, typeof ofClass.params>;

/** A year of a busy class takes a tenth of it. */
const MOST_BYTES = 16 * 1024 * 1024;

export const BEHAVIOR_STATS = 'BEHAVIOR_STATS';
/**
 * The key under which the document of a class is stored. Changing the kind would cut off the
 * documents already saved.
 */
export const behaviorStatsOf = (scopeId: string) => ({ kind: BEHAVIOR_STATS, scopeId });

const mayRecord = ({ db, ctx, params }: OfClass) => demand(db, ctx, 'POINTS_RECORD', params);

async function readStats({ db, ctx, params: { classId } }: OfClass): Promise<BehaviorStatsResult> {
  const { version, body } = await getDocument<BehaviorStatsState>(db, ctx, behaviorStatsOf(classId));
  // A class that has saved nothing yet gets the empty state, so clients need no special case.
  return { state: body ?? noBehaviorStats, version };
}

export function behaviorStatsEndpoints(api: Api) {
  api.get(PATH, ofClass, async (call) => {
    await mayRecord(call);
    return readStats(call);
  });
  // The handler below returns nothing: `readStats` supplies the answer, which is why a repeated
  // save shows the present state.
  const saving = { bodyLimit: MOST_BYTES, right: mayRecord, complete: readStats };
  api.put(PATH, { ...ofClass, body: behaviorStatsSave, ...saving }, async ({ db, ctx, params, body }) => {
    await putDocument(db, ctx, behaviorStatsOf(params.classId), body.state, body.expectedVersion);
  });
}
