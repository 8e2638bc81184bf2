import type { Api } from '#service/endpoint.ts';

export function growthEndpoints(_api: Api) {}
