/*
 * Registers eight groups of endpoints on the one api it is given. The groups are called for their
 * effect on it and return nothing here, so a new group takes effect through this function only
 * once it is called in it.
 */
import type { Api } from '#service/endpoint.ts';
import { accountSecurityEndpoints } from './account-security-endpoints.ts';
import { reauthenticationEndpoints } from './reauthentication-endpoints.ts';
import { referralEndpoints } from './referral-endpoints.ts';
import { sessionEndpoints } from './session-endpoints.ts';
import { signInEndpoints } from './sign-in-endpoints.ts';
import { subjectEndpoints } from './subject-endpoints.ts';
import { telemetryEndpoints } from './telemetry-endpoints.ts';
import { wechatEndpoints } from './wechat-endpoints.ts';

export function coreEndpoints(api: Api) {
  sessionEndpoints(api);
  signInEndpoints(api);
  wechatEndpoints(api);
  accountSecurityEndpoints(api);
  reauthenticationEndpoints(api);
  referralEndpoints(api);
  subjectEndpoints(api);
  telemetryEndpoints(api);
}
