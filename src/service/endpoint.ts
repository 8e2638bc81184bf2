import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { type $ZodType, type output, safeParseAsync } from 'zod/v4/core';
import type { Db } from './database/db.ts';
import { fail } from './fail.ts';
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
  /** At most `max` requests of one address in `seconds`. */
  rateLimit?: { max: number; seconds: number };
  /** false: the endpoint waits for something outside and opens its own short transactions. */
  transaction?: false;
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
  return fail(
    400,
    'INVALID_INPUT',
    '提交的内容格式不正确，请检查后重试',
    result.error.issues.map((issue) => ({ path: issue.path.join('.'), message: issue.message })),
  );
}

/** Declares endpoints of `server`: the answer's value travels as `data`, every write runs in one transaction. */
export function endpoints(server: FastifyInstance, database: Db): Api {
  const declare =
    (method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'): Declare =>
    (url, options, answer) => {
      server.route({
        method,
        url,
        bodyLimit: options.bodyLimit,
        handler: async (request, reply) => {
          const effects: (() => unknown)[] = [];
          const run = async (db: Db) =>
            answer({
              db,
              ctx: (await readContext(db, request, options.access)) as never,
              body: (await read(options.body, request.body)) as never,
              query: (await read(options.query, request.query)) as never,
              params: (await read(options.params, request.params)) as never,
              request,
              reply,
              afterCommit: (effect) => effects.push(effect),
            });
          const plain = method === 'GET' || options.transaction === false;
          const data = plain ? await run(database) : await database.transaction(run);
          for (const effect of effects) await effect();
          return reply.sent ? reply : { ok: true, data: data ?? null };
        },
      });
    };
  return {
    get: declare('GET'),
    post: declare('POST'),
    put: declare('PUT'),
    patch: declare('PATCH'),
    delete: declare('DELETE'),
  };
}
