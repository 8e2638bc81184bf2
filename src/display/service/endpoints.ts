import type { Api } from '#service/endpoint.ts';

export function displayEndpoints(_api: Api) {}
