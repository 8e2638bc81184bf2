import '@fastify/rate-limit';
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import type { $ZodType } from 'zod/v4/core';
import { AnswerAfterCommit } from './answer-after-commit.ts';
import { takeRoomForRows } from './daily-room.ts';
import { demandDiskRoom } from './data-folder.ts';
import type { Db } from './database/db.ts';
import { transaction, withReconnect } from './database/transaction.ts';
import { idempotent } from './idempotency.ts';
import { logError } from './log.ts';
import { oneAtATime } from './one-at-a-time.ts';
import { Listed } from './paging.ts';
import { isLong, mostBytesOf, type Read, readBody, readInput } from './read-input.ts';
import { FileBody, type ReceivedFile, withReceivedFile } from './receive-file.ts';
import { announcedLength } from './request-body.ts';
import { type Access, type ContextOf, readContext } from './request-context.ts';

/** What is known of a call before its body is read. */
export interface Asked<A extends Access, Query = undefined, Params = undefined> {
  db: Db;
  ctx: ContextOf[A];
  query: Read<Query>;
  params: Read<Params>;
  request: FastifyRequest;
}

export interface Call<A extends Access, Body = undefined, Query = undefined, Params = undefined>
  extends Asked<A, Query, Params> {
  body: Read<Body>;
  reply: FastifyReply;
  /**
   * Runs once the transaction is committed, and nobody waits for it: the place for everything that leaves the service.
   * What the answer depends on is an `AnswerAfterCommit`.
   */
  afterCommit(effect: (db: Db) => unknown): void;
}

export interface EndpointOptions<A extends Access, Body, Query, Params> {
  /**
   * public: perhaps signed in. person: signed in by a way of her own. session: signed in, perhaps by a school's sign-on:
   * then `ctx.confinedTo` names the one account that may be reached. account: signed in, with the account and role that
   * the page names. console: an operator whose console is open; say in `right` what she has to be permitted.
   */
  access: A;
  /** A schema for JSON, `z.instanceof(FormData)` for a form with files, or a `FileBody` for the bytes of one file. */
  body?: Body;
  query?: Query;
  params?: Params;
  /**
   * Refuses who may not do it, as `inClass('SPACE_EDIT')` does: right before the answer, when the body is read. A request
   * that is sent again gets its first answer and is not asked.
   */
  may?: (call: Call<A, Body, Query, Params>) => unknown;
  /**
   * In place of `may` for a file or a long list: refuses before the body is read, and once more with the write, also
   * when the request is sent again.
   */
  right?: (call: Asked<A, Query, Params>) => unknown;
  /** Bytes; when not given 1 MiB, and 64 KiB where strangers may send. */
  bodyLimit?: number;
  /** true: works with a full disk, too: signing in to read, and signing out. Other writes are refused then. */
  evenIfDiskIsFull?: true;
  /** true: takes long or much memory, as reading a spreadsheet. Each person may do one such thing at a time. */
  heavy?: true;
  /** At most `max` requests of one address in `timeWindow`, as "1 minute". A whole school may share one address. */
  rateLimit?: { max: number; timeWindow: string };
  /** true: the returned value is the whole answer, without `{ok, data}` around it. */
  raw?: true;
  /** false: the endpoint waits for something outside and opens its own short transactions. */
  transaction?: false;
  /** true: the answer holds a secret that is shown once. It is not kept, and a repeated request is refused. */
  showsSecret?: true;
  /** Tells requests that may run twice: they look themselves for what they made before, and their key is not kept. */
  isRepeatable?: (request: FastifyRequest) => boolean;
  /** What stays the same in a body that is sent again, where the rest may change with time. Else everything does. */
  sameWhen?: (body: Read<Body>) => unknown;
}

type Completion<A extends Access, Query, Params> =
  | { complete?: undefined }
  | {
      /**
       * Adds to the answer what is too long to be stored for repeated requests, such as a whole document: a repeated
       * request reads it again. `kept` is what `answer` returned, now or the first time. `right` is asked each time,
       * since whoever repeats the request may have lost it.
       */
      complete: (call: Asked<A, Query, Params>, kept: never) => unknown;
      right: (call: Asked<A, Query, Params>) => unknown;
    };

type Declare = <
  A extends Access,
  Body extends $ZodType | FileBody | undefined = undefined,
  Query extends $ZodType | undefined = undefined,
  Params extends $ZodType | undefined = undefined,
>(
  path: string,
  options: EndpointOptions<A, Body, Query, Params> & Completion<A, Query, Params>,
  answer: (call: Call<A, Body, Query, Params>) => unknown,
) => void;

export interface Api {
  get: Declare;
  post: Declare;
  put: Declare;
  patch: Declare;
  delete: Declare;
}

/** Declares endpoints of `server`: a write runs in one transaction, once for each idempotency key. */
export function endpoints(server: FastifyInstance, database: Db): Api {
  const inTurn = oneAtATime<number>();
  const declare =
    (method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'): Declare =>
    (url, options, answer) => {
      const mostBytes = mostBytesOf(options);
      const handler = async (request: FastifyRequest, reply: FastifyReply) => {
        const ctx = await withReconnect(() => readContext(database, { request, reply }, options.access));
        if (method !== 'GET' && !options.evenIfDiskIsFull) demandDiskRoom();
        const params = await readInput(options.params, request.params);
        const query = await readInput(options.query, request.query);
        const asked = { ctx, params, query, request };
        await options.right?.({ db: database, ...asked } as never);

        let effects: ((db: Db) => unknown)[] = [];
        const afterCommit = (effect: (db: Db) => unknown) => effects.push(effect);
        const answerIn = async (db: Db, body?: unknown) => {
          effects = []; // a transaction may run twice
          const call = { db, ...asked, body, reply, afterCommit } as never;
          await options.may?.(call);
          return answer(call);
        };
        const look = () => withReconnect(() => answerIn(database));
        const write = async () => {
          const senderId = ctx.user?.id ?? null;
          const { body, content } = await readBody(options.body, request, { mostBytes, senderId });
          const addsRows = method === 'POST' && senderId !== null && !(options.body instanceof FileBody);
          if (addsRows) takeRoomForRows(senderId, Math.min(announcedLength(request), mostBytes));
          const same = options.sameWhen ? options.sameWhen(body as never) : content;
          // The account as it is now: a right that is asked may move the request into another, and run again after it.
          const once = { request, ctx: { ...ctx }, content: same, showsSecret: options.showsSecret };
          const commit = async () => {
            if (options.transaction === false) return answerIn(database, body);
            return transaction(database, async (db) => {
              const run = async () => {
                await options.right?.({ db, ...asked } as never);
                return answerIn(db, body);
              };
              const kept = await (options.isRepeatable?.(request) ? run() : idempotent(db, once, run));
              return options.complete ? options.complete({ db, ...asked } as never, kept as never) : kept;
            });
          };
          return options.body instanceof FileBody
            ? withReceivedFile(database, server.filesFolder, body as ReceivedFile, commit)
            : commit();
        };
        const work = method === 'GET' ? look : write;
        const isHeavy = options.heavy || isLong(request, options.body, mostBytes);
        const answered = await (isHeavy && ctx.user ? inTurn(ctx.user.id, work) : work());

        for (const effect of effects) {
          Promise.resolve(database)
            .then(effect)
            .catch((error) => logError(error, request));
        }
        const data = answered instanceof AnswerAfterCommit ? await answered.answer(database) : answered;
        if (reply.sent || options.raw) return data;
        return data instanceof Listed ? { ok: true, ...data } : { ok: true, data: data ?? null };
      };
      server.route({ method, url, config: { rateLimit: options.rateLimit }, handler });
    };
  return {
    get: declare('GET'),
    post: declare('POST'),
    put: declare('PUT'),
    patch: declare('PATCH'),
    delete: declare('DELETE'),
  };
}
