import type { Api } from '#service/endpoint.ts';

export function schoolEndpoints(_api: Api) {}
