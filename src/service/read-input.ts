import type { FastifyRequest } from 'fastify';
import { type $ZodType, type output, safeParseAsync } from 'zod/v4/core';
import { fail } from './fail.ts';
import { FileBody, type ReceivedFile } from './receive-file.ts';
import { announcedLength, readContent, refuseSize, takeApart } from './request-body.ts';
import type { Access } from './request-context.ts';

/** What an endpoint gets of what its schema describes. */
export type Read<Schema> = Schema extends FileBody
  ? ReceivedFile
  : Schema extends $ZodType
    ? output<Schema>
    : undefined;

/** PostgreSQL keeps neither a NUL nor half an emoji, and one of them in a JSON column breaks whoever reads it later. */
const UNKEEPABLE = /[\0\p{Surrogate}]/u;

/** More than a school has students. Checking half a million names would block the service for everybody. */
const MOST_NAMES = 20_000;

function isUnkeepable(value: unknown): boolean {
  if (typeof value === 'string') return UNKEEPABLE.test(value);
  if (Array.isArray(value)) return value.some(isUnkeepable);
  if (value instanceof FormData) return isUnkeepable([...value].flat());
  if (Object.prototype.toString.call(value) !== '[object Object]') return false;
  const parts = value as Record<string, unknown>;
  let names = 0;
  // `Object.entries` would take three times as long.
  for (const name in parts) {
    if (++names > MOST_NAMES) refuseSize();
    if (isUnkeepable(name) || isUnkeepable(parts[name])) return true;
  }
  return false;
}

/** Of what a request sends, what the schema asks for. */
export async function readInput(schema: $ZodType | undefined, value: unknown) {
  if (!schema) return undefined;
  const result = await safeParseAsync(schema, value);
  if (!result.success) {
    const issues = result.error.issues.map(({ path, message }) => ({ path: path.join('.'), message }));
    return fail(400, 'INVALID_INPUT', '提交的内容格式不正确，请检查后重试', issues);
  }
  if (isUnkeepable(result.data)) fail(400, 'INVALID_INPUT', '内容中有无法保存的字符，请删除后重试');
  return result.data;
}

const MIB = 1024 * 1024;
/** What the body of a request to this endpoint may hold. */
export const mostBytesOf = ({ bodyLimit, access }: { bodyLimit?: number; access: Access }) =>
  bodyLimit ?? (access === 'public' ? MIB / 16 : MIB);

/** `content` is what is compared when a request is sent again. */
export async function readBody(
  schema: $ZodType | FileBody | undefined,
  request: FastifyRequest,
  { mostBytes, senderId }: { mostBytes: number; senderId: number | null },
) {
  if (schema instanceof FileBody) {
    const file = await schema.receive(request, senderId);
    return { body: file, content: [file.name, file.sha256] };
  }
  const content = await readContent(request, mostBytes);
  const length = Math.min(announcedLength(request), mostBytes);
  const body = await takeApart(length, () => readInput(schema, content));
  return { body, content: content instanceof FormData ? await partsOf(content) : content };
}

const partsOf = (form: FormData) =>
  Promise.all([...form].map(async ([name, part]) => [name, typeof part === 'string' ? part : await part.text()]));

/** Bodies that lie in memory whole: of those, too, a person sends one at a time. */
export const isLong = (request: FastifyRequest, body: unknown, mostBytes: number) =>
  !(body instanceof FileBody) && Math.min(announcedLength(request), mostBytes) > MIB / 4;
