import type { Api } from '#service/endpoint.ts';

export function visualBehaviorEndpoints(_api: Api) {}
