import type { Api } from '#service/endpoint.ts';
import { analyticsEndpoints } from '../analytics/service/endpoints.ts';
import { alertEndpoints } from './alerts/endpoints.ts';
import { memberEndpoints } from './members/endpoints.ts';
import { peopleEndpoints } from './people/endpoints.ts';
import { contentEndpoints } from './public-resources/endpoints.ts';
import { securityEndpoints } from './security/endpoints.ts';

export function consoleEndpoints(api: Api) {
  securityEndpoints(api);
  memberEndpoints(api);
  alertEndpoints(api);
  peopleEndpoints(api);
  contentEndpoints(api);
  analyticsEndpoints(api);
}
