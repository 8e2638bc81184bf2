import type { Api } from '#service/endpoint.ts';
import { announcementEndpoints } from './announcements/endpoints.ts';
import { displaysEndpoints } from './displays/endpoints.ts';
import { scheduleEndpoints } from './schedules/endpoints.ts';
import { screenEndpoints } from './screen/endpoints.ts';
import { watchEndpoints } from './watch/endpoints.ts';

export function displayEndpoints(api: Api) {
  announcementEndpoints(api);
  displaysEndpoints(api);
  watchEndpoints(api);
  scheduleEndpoints(api);
  screenEndpoints(api);
}
