import type { Api } from '#service/endpoint.ts';

export function interfaceEndpoints(_api: Api) {}
