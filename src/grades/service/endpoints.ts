import type { Api } from '#service/endpoint.ts';

export function gradesEndpoints(_api: Api) {}
