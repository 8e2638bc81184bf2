import type { Api } from '#service/endpoint.ts';

export function funnelEndpoints(_api: Api) {}
