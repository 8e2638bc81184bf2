import type { Api } from '#service/endpoint.ts';

export function consoleEndpoints(_api: Api) {}
