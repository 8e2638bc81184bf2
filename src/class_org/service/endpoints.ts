import type { Api } from '#service/endpoint.ts';

export function classOrgEndpoints(_api: Api) {}
