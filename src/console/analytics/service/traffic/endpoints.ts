import type { Api } from '#service/endpoint.ts';

export function trafficEndpoints(_api: Api) {}
