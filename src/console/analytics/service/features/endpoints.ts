import type { Api } from '#service/endpoint.ts';

export function featureEndpoints(_api: Api) {}
