import type { Api } from '#service/endpoint.ts';

export function timetableEndpoints(_api: Api) {}
