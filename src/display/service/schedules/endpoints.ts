import type { Api } from '#service/endpoint.ts';
import { ofClass } from '#service/endpoint-options.ts';
import { demand } from '#service/rights.ts';
import {
  autoPhotoScheduleBody,
  quietScheduleBody,
  readAutoPhotoSchedule,
  readQuietSchedule,
  saveAutoPhotoSchedule,
  saveQuietSchedule,
} from './schedules.ts';

const OF_CLASS = '/api/kelvo/v1/daily-work/classes/:classId';

export function scheduleEndpoints(api: Api) {
  api.get(`${OF_CLASS}/quiet-schedule`, ofClass, async ({ db, ctx, params }) => {
    await demand(db, ctx, 'DISPLAY_MANAGE', params);
    return readQuietSchedule(db, ctx, params.classId);
  });
  api.put(`${OF_CLASS}/quiet-schedule`, { ...ofClass, body: quietScheduleBody }, async ({ db, ctx, params, body }) => {
    await demand(db, ctx, 'DISPLAY_MANAGE', params);
    return saveQuietSchedule(db, ctx, params.classId, body);
  });
  api.get(`${OF_CLASS}/auto-photo-schedule`, ofClass, async ({ db, ctx, params }) => {
    await demand(db, ctx, 'DISPLAY_MANAGE', params);
    return readAutoPhotoSchedule(db, ctx, params.classId);
  });
  const photos = { ...ofClass, body: autoPhotoScheduleBody };
  api.put(`${OF_CLASS}/auto-photo-schedule`, photos, async ({ db, ctx, params, body }) => {
    await demand(db, ctx, 'DISPLAY_MANAGE', params);
    return saveAutoPhotoSchedule(db, ctx, params.classId, body);
  });
}
