import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import * as z from 'zod';
import { avatarFileName } from '#core/avatars/avatar-choice.ts';
import type { Api } from '#service/endpoint.ts';
import { PROJECT_FOLDER } from '#service/settings.ts';
import { assistantEndpoints } from './assistant.ts';
import { calendarEndpoints } from './calendar-endpoints.ts';
import { coursewareEndpoints, type IsShownTo } from './courseware.ts';
import { notificationEndpoints } from './notifications.ts';
import { personalTaskEndpoints } from './personal-tasks.ts';
import { preferenceEndpoints } from './preferences.ts';
import { reminderEndpoints } from './reminders.ts';

const avatarQuery = z.object({ seed: z.string().max(500).optional(), gender: z.string().max(20).optional() });

const faces = new Map<string, Promise<string>>();

function readFace(file: string): Promise<string> {
  const known = faces.get(file) ?? readFile(join(PROJECT_FOLDER, 'public/avatars', file), 'utf8');
  faces.set(file, known);
  return known;
}

/** `isShownTo` is what the areas above say of the files that they show. */
export const shellEndpoints = (isShownTo: IsShownTo) => (api: Api) => {
  assistantEndpoints(api);
  preferenceEndpoints(api);
  calendarEndpoints(api);
  personalTaskEndpoints(api);
  notificationEndpoints(api);
  coursewareEndpoints(api, isShownTo);
  reminderEndpoints(api);

  api.get('/avatar/api/doru', { access: 'public', query: avatarQuery }, async ({ query, reply }) => {
    const face = await readFace(avatarFileName(query.seed, query.gender));
    // A seed keeps its face for good. Other pages of the site draw it on a canvas, so they must be able to read it.
    reply
      .header('cache-control', 'public, max-age=31536000, immutable')
      .header('access-control-allow-origin', '*')
      .type('image/svg+xml')
      .send(face);
  });
};
