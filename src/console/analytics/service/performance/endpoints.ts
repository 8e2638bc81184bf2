import type { Api } from '#service/endpoint.ts';

export function performanceEndpoints(_api: Api) {}
