import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';
import type { Api } from '#service/endpoint.ts';
import { account, inClass } from '#service/endpoint-options.ts';
import { REMARK_MAX_LENGTH } from '../../contract/displays.ts';
import { changeRemark, createLink, listDevices, listViewerTokens, revokeDisplay } from './displays.ts';
import { approvePairing, readPairing } from './pairings.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';
const OF_CLASS = `${DAILY_WORK}/classes/:classId`;

const ofDisplay = { ...account, params: z.object({ deviceId: z.uuid() }) };
const ofRequest = { params: z.object({ requestToken: z.string() }) };

const LONGEST_LABEL = 200;

export function displaysEndpoints(api: Api) {
  api.get(`${OF_CLASS}/viewer-tokens`, inClass('DISPLAY_MANAGE'), ({ db, params }) =>
    listViewerTokens(db, params.classId),
  );
  const label = z.object({ label: trimmedText(LONGEST_LABEL) });
  const newLink = { ...inClass('DISPLAY_MANAGE'), body: label, showsSecret: true } as const;
  api.post(`${OF_CLASS}/viewer-tokens`, newLink, ({ db, ctx, params, body }) =>
    createLink(db, ctx, params.classId, body.label),
  );
  api.post(`${DAILY_WORK}/viewer-tokens/:deviceId/revoke`, ofDisplay, ({ db, ctx, params }) =>
    revokeDisplay(db, ctx, params.deviceId),
  );

  const query = z.object({ includeInactive: z.optional(z.string()) });
  api.get(`${OF_CLASS}/display-devices`, { ...inClass('DISPLAY_MANAGE'), query }, ({ db, params, query }) =>
    listDevices(db, params.classId, query.includeInactive === 'true'),
  );
  const remark = z.object({
    remark: trimmedText(REMARK_MAX_LENGTH, 0),
    expectedVersion: z.int(),
  });
  const put = { ...ofDisplay, body: remark };
  api.put(`${DAILY_WORK}/display-devices/:deviceId/remark`, put, ({ db, ctx, params, body }) =>
    changeRemark(db, ctx, params.deviceId, body),
  );

  const request = `${DAILY_WORK}/display-authorization-requests/:requestToken`;
  api.get(request, { access: 'session', ...ofRequest }, ({ db, params }) => readPairing(db, params.requestToken));
  const approval = z.object({ classId: z.uuid(), deviceName: z.string() });
  const approve = { access: 'account', ...ofRequest, body: approval } as const;
  api.post(`${request}/approve`, approve, ({ db, ctx, params, body }) =>
    approvePairing(db, ctx, params.requestToken, body.classId),
  );
}
