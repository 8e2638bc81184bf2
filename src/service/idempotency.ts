import { createHash } from 'node:crypto';
import { eq } from 'drizzle-orm';
import type { FastifyRequest } from 'fastify';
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
  if (taken) {
    const answer = await write();
    if (showsSecret) return answer;
    const kept = JSON.stringify(answer ?? null);
    if (ctx.user) takeRoomForRows(ctx.user.id, kept.length);
    await db.update(idempotencyKeys).set({ answer: kept }).where(eq(idempotencyKeys.id, id));
    return answer;
  }

  const [first] = await db.select().from(idempotencyKeys).where(eq(idempotencyKeys.id, id));
  if (first?.bodyHash !== bodyHash) return fail(409, 'IDEMPOTENCY_KEY_REUSED', '提交期间内容有改动，请重新提交');
  if (first.answer === null) return fail(409, 'ALREADY_DONE', '操作已经完成，但结果只显示一次，请重新生成');
  const answer = JSON.parse(first.answer);
  if (typeof answer !== 'object' || answer === null) return answer;
  const saysSo = REPEATED.filter((field) => field in answer).map((field) => [field, true]);
  return saysSo.length > 0 ? { ...answer, ...Object.fromEntries(saysSo) } : answer;
}
