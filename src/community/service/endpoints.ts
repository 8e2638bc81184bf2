import type { Api } from '#service/endpoint.ts';

export function communityEndpoints(_api: Api) {}
