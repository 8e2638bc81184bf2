import type { Api } from '#service/endpoint.ts';

export function studentProfileEndpoints(_api: Api) {}
