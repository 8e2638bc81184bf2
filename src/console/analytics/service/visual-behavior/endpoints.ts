/*
 * Registers the heatmap and scroll reads under one shared request description, so both take the
 * same rights and the same three query fields. The parsed query is handed on unchanged as the
 * question to answer.
 */
import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { visualBehaviorPageIds } from '#shell/visual-behavior/observations.ts';
import { forOperators } from '../../../service/rights.ts';
import { VISUAL_WINDOWS } from '../../contract/visual-behavior.ts';
import { numberOf } from '../windows.ts';
import { heatmap, scrollDepth } from './visual-behavior.ts';

const VISUAL = '/api/kelvo/v1/platform/visual-behavior';

/**
 * Only pageId has no default, so a request without it fails; days falls back to 7.
 */
const asked = {
  ...forOperators,
  query: z.object({
    pageId: z.enum(visualBehaviorPageIds),
    days: numberOf(VISUAL_WINDOWS, 7),
    viewportBucket: z.enum(['standard', 'wide', 'narrow']).default('standard'),
  }),
};

export function visualBehaviorEndpoints(api: Api) {
  api.get(`${VISUAL}/heatmap`, asked, ({ db, query }) => heatmap(db, query));
  api.get(`${VISUAL}/scroll`, asked, ({ db, query }) => scrollDepth(db, query));
}
