import type { Api } from '#service/endpoint.ts';
import { ledgerEndpoints } from './ledger/endpoints.ts';

export function growthEndpoints(api: Api) {
  ledgerEndpoints(api);
}
