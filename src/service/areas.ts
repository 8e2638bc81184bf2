import { coreEndpoints } from '#core/service/endpoints.ts';
import { rosterEndpoints } from '#roster/service/endpoints.ts';
import { shellEndpoints } from '#shell/service/endpoints.ts';
import type { Api } from './endpoint.ts';

/** Every area with a service side; each declares its endpoints. */
export const areas: ((api: Api) => void)[] = [coreEndpoints, rosterEndpoints, shellEndpoints];
