import type { Api } from '#service/endpoint.ts';

export function revenueEndpoints(_api: Api) {}
