import type { Api } from '#service/endpoint.ts';

export function behaviorEndpoints(_api: Api) {}
