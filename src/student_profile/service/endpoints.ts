import type { Api } from '#service/endpoint.ts';
import { termCommentEndpoints } from './term-comments/endpoints.ts';

export function studentProfileEndpoints(api: Api) {
  termCommentEndpoints(api);
}
