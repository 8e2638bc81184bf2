import type { Api } from '#service/endpoint.ts';
import { memberEndpoints } from './members/endpoints.ts';
import { peopleEndpoints } from './people/endpoints.ts';
import { securityEndpoints } from './security/endpoints.ts';

export function consoleEndpoints(api: Api) {
  securityEndpoints(api);
  memberEndpoints(api);
  peopleEndpoints(api);
}
