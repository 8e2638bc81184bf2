import type { Api } from '#service/endpoint.ts';

export function localHomeworkPage(_api: Api) {}
