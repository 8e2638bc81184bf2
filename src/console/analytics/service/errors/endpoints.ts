import type { Api } from '#service/endpoint.ts';

export function errorEndpoints(_api: Api) {}
