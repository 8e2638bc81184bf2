import type { FastifyRequest } from 'fastify';
import { fail } from './fail.ts';

type Headers = Pick<FastifyRequest, 'headers'>;

/** The version that a write means to replace, from `If-Match`: `"7"`, `7` or `W/"7"`. */
export function ifMatchVersion(request: Headers): number {
  const { id, version } = ifMatchRecord(request);
  return id === null ? version : refuse();
}

/** The same where a write may also come from somebody who has read nothing: then it replaces whatever stands there. */
export const ifMatchVersionIfAny = (request: Headers): number | undefined =>
  request.headers['if-match'] === undefined ? undefined : ifMatchVersion(request);

/** The same for a record that may not be there yet: `"<id>:<version>"`, or `"none:0"` with a null id. */
export function ifMatchRecord({ headers }: Headers): { id: string | null; version: number } {
  const [, , id = 'none', version] =
    /^(?:W\/)?("?)(?:([\w-]+):)?(\d{1,9})\1$/.exec(headers['if-match']?.trim() ?? '') ?? [];
  if (!version) return refuse();
  return { id: id === 'none' ? null : id, version: Number(version) };
}

const refuse = () => fail(428, 'VERSION_REQUIRED', '页面内容不是最新的，请刷新后重试');

/** Tells the version just read or written. It stands in the body too: a repeated answer has no headers. */
export const etagOf = (version: number) => `"${version}"`;
