import type { Api } from '#service/endpoint.ts';
import { checkinEndpoints } from './checkin/endpoints.ts';
import { examEndpoints } from './exam-endpoints.ts';

export function gradesEndpoints(api: Api) {
  examEndpoints(api);
  checkinEndpoints(api);
}
