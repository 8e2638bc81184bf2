import '@fastify/rate-limit';
import { Readable } from 'node:stream';
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { type $ZodType, type output, safeParseAsync } from 'zod/v4/core';
import type { Db } from './database/db.ts';
import { transaction, withReconnect } from './database/transaction.ts';
import { fail } from './fail.ts';
import { FileBody, type ReceivedFile, withReceivedFile } from './files.ts';
import { idempotent } from './idempotency.ts';
import { logError } from './log.ts';
import { Listed } from './paging.ts';
import { type Access, type ContextOf, readContext } from './request-context.ts';

type Read<Schema> = Schema extends FileBody ? ReceivedFile : Schema extends $ZodType ? output<Schema> : undefined;

export interface Call<A extends Access, Body = undefined, Query = undefined, Params = undefined> {
  db: Db;
  ctx: ContextOf[A];
  body: Read<Body>;
  query: Read<Query>;
  params: Read<Params>;
  request: FastifyRequest;
  reply: FastifyReply;
  /** Runs once the transaction is committed: the place for everything that leaves the service. */
  afterCommit(effect: () => unknown): void;
}

export interface EndpointOptions<A extends Access, Body, Query, Params> {
  /** public: perhaps signed in. session: signed in. account: signed in, with the account and role that the page names. */
  access: A;
  /** A schema for JSON, `z.instanceof(FormData)` for a form with files, or a `FileBody` for the bytes of one file. */
  body?: Body;
  query?: Query;
  params?: Params;
  /** Bytes; 1 MiB when not given. */
  bodyLimit?: number;
  /** At most `max` requests of one address in `timeWindow`, as "1 minute". A whole school may share one address. */
  rateLimit?: { max: number; timeWindow: string };
  /** true: the returned value is the whole answer, without `{ok, data}` around it. */
  raw?: true;
  /** false: the endpoint waits for something outside and opens its own short transactions. */
  transaction?: false;
  /** true: the answer holds a secret that is shown once. It is not kept, and a repeated request is refused. */
  showsSecret?: true;
}

type Declare = <
  A extends Access,
  Body extends $ZodType | FileBody | undefined = undefined,
  Query extends $ZodType | undefined = undefined,
  Params extends $ZodType | undefined = undefined,
>(
  path: string,
  options: EndpointOptions<A, Body, Query, Params>,
  answer: (call: Call<A, Body, Query, Params>) => unknown,
) => void;

export interface Api {
  get: Declare;
  post: Declare;
  put: Declare;
  patch: Declare;
  delete: Declare;
}

async function read(schema: $ZodType | undefined, value: unknown) {
  if (!schema) return undefined;
  const result = await safeParseAsync(schema, value);
  if (result.success) return result.data;
  return refuseInput(result.error.issues.map(({ path, message }) => ({ path: path.join('.'), message })));
}

const refuseInput = (details?: unknown) => fail(400, 'INVALID_INPUT', '提交的内容格式不正确，请检查后重试', details);

/** `content` is what makes two bodies the same. */
async function readBody(schema: $ZodType | FileBody | undefined, request: FastifyRequest) {
  if (schema instanceof FileBody) {
    const file = await schema.receive(request);
    return { body: file, content: [file.name, file.sha256] };
  }
  if (request.body instanceof Readable) return refuseInput(); // neither JSON nor a form
  const isForm = request.body instanceof FormData;
  return {
    body: await read(schema, request.body),
    content: isForm ? await partsOf(request.body as FormData) : request.body,
  };
}

const partsOf = (form: FormData) =>
  Promise.all([...form].map(async ([name, part]) => [name, typeof part === 'string' ? part : await part.text()]));

/** Declares endpoints of `server`: a write runs in one transaction, once for each idempotency key. */
export function endpoints(server: FastifyInstance, database: Db): Api {
  const declare =
    (method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'): Declare =>
    (url, options, answer) => {
      const handler = async (request: FastifyRequest, reply: FastifyReply) => {
        const ctx = await withReconnect(() => readContext(database, request, options.access));
        const params = await read(options.params, request.params);
        const query = await read(options.query, request.query);
        const { body, content } = await readBody(options.body, request);

        let effects: (() => unknown)[] = [];
        const afterCommit = (effect: () => unknown) => effects.push(effect);
        const answerIn = (db: Db) => {
          effects = []; // a transaction may run twice
          return answer({ db, ctx, params, query, body, request, reply, afterCommit } as never);
        };
        const once = { request, ctx, content, showsSecret: options.showsSecret };
        const write = async () => {
          if (method === 'GET') return withReconnect(() => answerIn(database));
          if (options.transaction === false) return answerIn(database);
          return transaction(database, (db) => idempotent(db, once, () => answerIn(db)));
        };
        const data = await (options.body instanceof FileBody
          ? withReceivedFile(database, server.filesFolder, body as ReceivedFile, write)
          : write());

        for (const effect of effects) {
          Promise.resolve()
            .then(effect)
            .catch((error) => logError(error, request));
        }
        if (reply.sent || options.raw) return data;
        return data instanceof Listed ? { ok: true, ...data } : { ok: true, data: data ?? null };
      };
      server.route({ method, url, bodyLimit: options.bodyLimit, config: { rateLimit: options.rateLimit }, handler });
    };
  return {
    get: declare('GET'),
    post: declare('POST'),
    put: declare('PUT'),
    patch: declare('PATCH'),
    delete: declare('DELETE'),
  };
}
