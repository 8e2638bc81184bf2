import type { Api } from '#service/endpoint.ts';

export function attendanceEndpoints(_api: Api) {}
