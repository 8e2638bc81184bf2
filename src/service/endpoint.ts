import '@fastify/rate-limit';
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { type $ZodType, type output, safeParseAsync } from 'zod/v4/core';
import type { Db } from './database/db.ts';
import { transaction, withReconnect } from './database/transaction.ts';
import { fail } from './fail.ts';
import { idempotent } from './idempotency.ts';
import { logError } from './log.ts';
import { Listed } from './paging.ts';
import { type Access, type ContextOf, readContext } from './request-context.ts';

type Read<Schema> = Schema extends $ZodType ? output<Schema> : undefined;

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
  Body extends $ZodType | undefined = undefined,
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
  const details = result.error.issues.map(({ path, message }) => ({ path: path.join('.'), message }));
  return fail(400, 'INVALID_INPUT', '提交的内容格式不正确，请检查后重试', details);
}

/** Declares endpoints of `server`: a write runs in one transaction, once for each idempotency key. */
export function endpoints(server: FastifyInstance, database: Db): Api {
  const declare =
    (method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'): Declare =>
    (url, options, answer) => {
      const handler = async (request: FastifyRequest, reply: FastifyReply) => {
        const ctx = await withReconnect(() => readContext(database, request, options.access));
        const input = {
          params: await read(options.params, request.params),
          query: await read(options.query, request.query),
          body: await read(options.body, request.body),
        };
        let effects: (() => unknown)[] = [];
        const answerIn = (db: Db) => {
          effects = [];
          return answer({
            ...input,
            db,
            ctx,
            request,
            reply,
            afterCommit: (effect: () => unknown) => effects.push(effect),
          } as never);
        };
        const data =
          method === 'GET'
            ? await withReconnect(() => answerIn(database))
            : options.transaction === false
              ? await answerIn(database)
              : await transaction(database, (db) =>
                  idempotent(db, request, ctx, () => answerIn(db), options.showsSecret),
                );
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
