/*
 * Serves the officer chart of one class under a single path: GET reads it, PUT saves it whole. The
 * save handler answers with only the new version and a replay flag; complete then reads the stored
 * chart and lays those two over it, so that the caller gets a full chart.
 */
import type { Api } from '#service/endpoint.ts';
import { inClass, ofClass } from '#service/endpoint-options.ts';
import { demand } from '#service/rights.ts';
import { type CadreArchitecture, cadreArchitectureSave } from '../../contract/cadre-architecture.ts';
import { readChart, saveChart } from './cadre-chart.ts';

const PATH = '/api/kelvo/v1/daily-work/classes/:classId/cadre-architecture';

export function cadreEndpoints(api: Api) {
  api.get(PATH, inClass('MEMBER_VIEW'), ({ db, ctx, params }) => readChart(db, ctx, params.classId));
  api.put(
    PATH,
    {
      ...ofClass,
      body: cadreArchitectureSave,
      // Seeing the members is enough to read the chart; saving it takes the right to manage them.
      right: ({ db, ctx, params }) => demand(db, ctx, 'MEMBER_MANAGE', params),
      // With the version of this save: whoever repeats it must not take a later one of a colleague for their own.
      complete: async ({ db, ctx, params }, saved: Pick<CadreArchitecture, 'version' | 'idempotentReplay'>) => ({
        ...(await readChart(db, ctx, params.classId)),
        ...saved,
      }),
    },
    async ({ db, ctx, params, body }) => ({
      version: await saveChart(db, ctx, params.classId, body),
      idempotentReplay: false,
    }),
  );
}
