/*
 * Registers the GET routes for feature usage and feature analysis, which share the operator rights
 * and the choice of window. Each handler passes the checked values on to a query function and
 * returns its answer.
 */
import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { limitAndOffset } from '#service/paging.ts';
import { forOperators } from '../../../service/rights.ts';
import { FEATURE_WINDOWS } from '../../contract/features.ts';
import { usageEventNames } from '../../model/behavior-presets-model.ts';
import { numberOf } from '../windows.ts';
import { featureAnalysis, featureAnalysisDetail } from './feature-analysis.ts';
import { featureUsage, featureUsageDetail } from './feature-usage.ts';

const P = '/api/kelvo/v1/platform';
const days = numberOf(FEATURE_WINDOWS, 30);

export function featureEndpoints(api: Api) {
  const window = { ...forOperators, query: z.object({ days }) };
  api.get(`${P}/feature-usage`, window, ({ db, query }) => featureUsage(db, query.days));
  // Only known event names pass, so featureUsageDetail never has to handle a foreign one.
  const action = { ...forOperators, query: z.object({ days, eventName: z.enum(usageEventNames) }) };
  api.get(`${P}/feature-usage/detail`, action, ({ db, query }) => featureUsageDetail(db, query.eventName, query.days));

  api.get(`${P}/feature-analysis`, window, ({ db, query }) => featureAnalysis(db, query.days));
  // The key is limited in length only; whether such a feature exists is decided in
  // featureAnalysisDetail, which answers 404 if not.
  const teachers = {
    ...forOperators,
    params: z.object({ key: z.string().max(64) }),
    query: limitAndOffset(100, 50).extend({ days }),
  };
  api.get(`${P}/feature-analysis/features/:key`, teachers, ({ db, params, query }) =>
    featureAnalysisDetail(db, params.key, query),
  );
}
