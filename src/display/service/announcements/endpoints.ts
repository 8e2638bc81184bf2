import * as z from 'zod/mini';
import type { Api } from '#service/endpoint.ts';
import { account, inClass } from '#service/endpoint-options.ts';
import { demand } from '#service/rights.ts';
import type { AnnouncementDraft } from '../../contract/announcements.ts';
import { classOfAnnouncement, listAnnouncements, publish, retire } from './announcements.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';

const ofAnnouncement = { ...account, params: z.object({ announcementId: z.uuid() }) };

/** What its values may be is told in words. */
const draft = z.object({
  content: z.string(),
  marquee: z.boolean(),
  priority: z.string(),
  pinDurationMinutes: z.optional(z.number()),
  category: z.optional(z.string()),
  expiresHours: z.optional(z.number()),
  imageFileId: z.optional(z.uuid()),
});

export function announcementEndpoints(api: Api) {
  const list = `${DAILY_WORK}/classes/:classId/announcements`;
  const query = z.object({ includeInactive: z.optional(z.string()) });
  api.get(list, { ...inClass('STUDENT_REMIND'), query }, ({ db, params, query }) =>
    listAnnouncements(db, params.classId, query.includeInactive === 'true'),
  );
  api.post(list, { ...inClass('STUDENT_REMIND'), body: draft }, ({ db, ctx, params, body }) =>
    publish(db, ctx, params.classId, body as AnnouncementDraft),
  );
  api.post(
    `${DAILY_WORK}/announcements/:announcementId/retire`,
    ofAnnouncement,
    async ({ db, ctx, params: { announcementId } }) => {
      await demand(db, ctx, 'STUDENT_REMIND', await classOfAnnouncement(db, announcementId));
      return retire(db, announcementId);
    },
  );
}
