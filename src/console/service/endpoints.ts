import type { Api } from '#service/endpoint.ts';
import { securityEndpoints } from './security/endpoints.ts';

export function consoleEndpoints(api: Api) {
  securityEndpoints(api);
}
