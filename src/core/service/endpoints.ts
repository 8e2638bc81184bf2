import type { Api } from '#service/endpoint.ts';
import { invitationEndpoints } from './invitation-endpoints.ts';
import { sessionEndpoints } from './session-endpoints.ts';
import { signInEndpoints } from './sign-in-endpoints.ts';
import { telemetryEndpoints } from './telemetry-endpoints.ts';

export function coreEndpoints(api: Api) {
  sessionEndpoints(api);
  signInEndpoints(api);
  invitationEndpoints(api);
  telemetryEndpoints(api);
}
