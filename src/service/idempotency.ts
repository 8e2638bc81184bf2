import { createHash } from 'node:crypto';
import { setTimeout as pause } from 'node:timers/promises';
import { eq } from 'drizzle-orm';
import type { FastifyRequest } from 'fastify';
import { AnswerAfterCommit } from './answer-after-commit.ts';
import { hasDailyRoom, takeRoomForRows } from './daily-room.ts';
import type { Db } from './database/db.ts';
import { fail } from './fail.ts';
import type { AnyContext } from './request-context.ts';
import { idempotencyKeys } from './tables.ts';

const hashOf = (...parts: unknown[]) => createHash('sha256').update(JSON.stringify(parts)).digest('hex');

/** About what a key takes of the disk, with the answer to a stranger. */
const BYTES_OF_A_KEY = 1000;

/** Fields by which some answers say that nothing was done this time. */
const REPEATED = ['idempotentReplay', 'alreadyCommitted'];

/** In place of the answer, while somebody outside is asked. */
const UNDERWAY = '';
const LOOK_MS = 250;
/** Longer than anybody outside is waited for. */
const MOST_LOOKS = 60;

/**
 * Runs a write once for each `Idempotency-Key`: a repeated request gets the first answer. `db` is the transaction of
 * the write, so that a failed one leaves no trace and a second request waits for the first. The same key with another
 * `content` is a mistake of the browser.
 */
export async function idempotent(
  db: Db,
  {
    request,
    ctx,
    content,
    showsSecret,
  }: { request: FastifyRequest; ctx: AnyContext; content: unknown; showsSecret?: true },
  write: () => unknown,
): Promise<unknown> {
  const key = request.headers['idempotency-key'];
  if (key === undefined) return write();
  if (typeof key !== 'string' || !/^[\w.:-]{8,128}$/.test(key)) return fail(400, 'INVALID_INPUT', '请求标识格式不正确');

  // Strangers could fill the disk with keys: what they send twice then happens twice.
  if (!ctx.user && !hasDailyRoom(null, BYTES_OF_A_KEY)) return write();

  const [path, query] = request.url.split('?');
  const id = hashOf(ctx.user?.id, ctx.account?.id, request.method, path, key);
  const bodyHash = hashOf(query, content);
  const [taken] = await db
    .insert(idempotencyKeys)
    .values({ id, bodyHash })
    .onConflictDoNothing()
    .returning({ id: idempotencyKeys.id });
  const isMeant = eq(idempotencyKeys.id, id);
  if (taken) {
    const answer = await write();
    if (showsSecret) return answer;
    const keep = async (db: Db, kept: string) => {
      if (ctx.user) takeRoomForRows(ctx.user.id, kept.length);
      await db.update(idempotencyKeys).set({ answer: kept }).where(isMeant);
    };
    if (!(answer instanceof AnswerAfterCommit)) {
      await keep(db, JSON.stringify(answer ?? null));
      return answer;
    }
    await keep(db, UNDERWAY);
    return new AnswerAfterCommit(async (database) => {
      try {
        const later = await answer.answer(database);
        await keep(database, JSON.stringify(later ?? null));
        return later;
      } catch (error) {
        await database.delete(idempotencyKeys).where(isMeant);
        throw error;
      }
    });
  }

  const [first] = await db.select().from(idempotencyKeys).where(isMeant);
  if (first?.bodyHash !== bodyHash) return fail(409, 'IDEMPOTENCY_KEY_REUSED', '提交期间内容有改动，请重新提交');
  if (first.answer === null) return fail(409, 'ALREADY_DONE', '操作已经完成，但结果只显示一次，请重新生成');
  if (first.answer === UNDERWAY) return new AnswerAfterCommit((database) => answerOfFirst(database, id));
  return repeated(first.answer);
}

function repeated(kept: string) {
  const answer = JSON.parse(kept);
  if (typeof answer !== 'object' || answer === null) return answer;
  const saysSo = REPEATED.filter((field) => field in answer).map((field) => [field, true]);
  return saysSo.length > 0 ? { ...answer, ...Object.fromEntries(saysSo) } : answer;
}

/** Waits for the answer to the same request, which came before. Where there is none the key may be used again. */
async function answerOfFirst(db: Db, id: string) {
  const isMeant = eq(idempotencyKeys.id, id);
  for (let look = 0; look < MOST_LOOKS; look++) {
    const [first] = await db.select({ answer: idempotencyKeys.answer }).from(idempotencyKeys).where(isMeant);
    if (first?.answer) return repeated(first.answer);
    if (!first) break;
    await pause(LOOK_MS);
  }
  await db.delete(idempotencyKeys).where(isMeant);
  return fail(503, 'NOT_DONE', '操作没有完成，请重试');
}
