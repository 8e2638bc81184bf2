import type { Api } from '#service/endpoint.ts';

export function locationsEndpoints(_api: Api) {}
