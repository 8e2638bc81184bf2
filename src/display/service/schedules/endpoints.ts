import type { Api } from '#service/endpoint.ts';
import { inClass } from '#service/endpoint-options.ts';
import {
  autoPhotoScheduleBody,
  quietScheduleBody,
  readAutoPhotoSchedule,
  readQuietSchedule,
  saveAutoPhotoSchedule,
  saveQuietSchedule,
} from './schedules.ts';

const OF_CLASS = '/api/kelvo/v1/daily-work/classes/:classId';
const forManagers = inClass('DISPLAY_MANAGE');

export function scheduleEndpoints(api: Api) {
  api.get(`${OF_CLASS}/quiet-schedule`, forManagers, ({ db, ctx, params }) =>
    readQuietSchedule(db, ctx, params.classId),
  );
  api.put(`${OF_CLASS}/quiet-schedule`, { ...forManagers, body: quietScheduleBody }, ({ db, ctx, params, body }) =>
    saveQuietSchedule(db, ctx, params.classId, body),
  );
  api.get(`${OF_CLASS}/auto-photo-schedule`, forManagers, ({ db, ctx, params }) =>
    readAutoPhotoSchedule(db, ctx, params.classId),
  );
  const photos = { ...forManagers, body: autoPhotoScheduleBody };
  api.put(`${OF_CLASS}/auto-photo-schedule`, photos, ({ db, ctx, params, body }) =>
    saveAutoPhotoSchedule(db, ctx, params.classId, body),
  );
}
