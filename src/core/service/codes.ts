import { createHash, randomInt } from 'node:crypto';
import { and, eq, gt, inArray, isNull, lt, sql } from 'drizzle-orm';
import { integer, pgTable, text } from 'drizzle-orm/pg-core';
import { type Allowance, giveBack, take } from '#service/allowances.ts';
import { AnswerAfterCommit } from '#service/answer-after-commit.ts';
import { id, instant } from '#service/columns.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import type { Call } from '#service/endpoint.ts';
import { fail } from '#service/fail.ts';
import { deliver } from '#service/messages/deliver.ts';
import { sendText } from '#service/messages/send.ts';
import { readSettings } from '#service/settings.ts';
import { type Asker, isKnown, placesOf } from './asker.ts';

const LIFE_MS = 5 * 60_000;
const PAUSE_MS = 60_000;
const MOST_TRIES = 5;

export const codes = pgTable('codes', {
  id: id(),
  purpose: text('purpose').notNull(),
  recipient: text('recipient').notNull(),
  asker: text('asker').notNull(),
  codeHash: text('code_hash').notNull(),
  sentAt: instant('sent_at').notNull(),
  expiresAt: instant('expires_at').notNull(),
  tries: integer('tries').notNull().default(0),
  usedAt: instant('used_at'),
  /** The allowances in which it has a place until it is used. */
  countedIn: text('counted_in').array().notNull(),
});

/** What a code is sent for, to whom, and who asks for it: everybody has codes and tries of their own. */
export interface CodeTarget {
  purpose: 'SIGN_IN' | 'CONSOLE_SIGN_IN' | 'BIND_PHONE' | 'REAUTH' | 'RESET_PASSWORD';
  recipient: string;
  asker: Asker;
}

const HOUR = 60;
const DAY = 24 * HOUR;

/**
 * What strangers may use up: only codes that nobody uses count, since a school of 2,000 may sign in at once from one
 * address. Where each message costs money they get fewer.
 */
function unusedCodes(phone: string, { address }: Asker): Allowance[] {
  const ofPhone = { name: `codes ${phone} ${address}`, most: 10, minutes: DAY };
  if (!readSettings().sms) return [ofPhone, { name: `codes ${address}`, most: 2000, minutes: HOUR }];
  return [ofPhone, { name: `paid codes ${address}`, most: 300, minutes: DAY }, OVER_ALL];
}
const OVER_ALL: Allowance = { name: 'paid codes', most: 1000, minutes: HOUR };

let saidOverAll = 0;

/** The log says it once while it lasts. */
function sayOverAll(minutes: number) {
  if (Date.now() < saidOverAll) return;
  saidOverAll = Date.now() + minutes * 60_000;
  console.error(
    `${new Date().toISOString()} 一小时内有 ${OVER_ALL.most} 条验证码发出后没有使用，可能有人在恶意获取：` +
      `${minutes} 分钟内只向在本浏览器登录过的手机号发送验证码。`,
  );
}

const refuseTooMany = ({ purpose }: CodeTarget): never => {
  const wayOn = purpose === 'SIGN_IN' ? '请使用密码登录，或稍后重试' : '请稍后重试';
  return fail(429, 'TOO_MANY_CODES', `验证码发送次数过多，${wayOn}`);
};

/**
 * Takes a place for the message in each allowance. What strangers use up is not taken from the browsers in which the
 * phone's owner works.
 */
async function countMessage(db: Db, target: CodeTarget) {
  const { recipient, asker } = target;
  const isOwn = await isKnown(db, asker, { kind: 'PHONE', subject: recipient });
  const ofPhone = { name: `codes ${recipient}${isOwn ? ' known' : ''}`, most: isOwn ? 150 : 50, minutes: DAY };
  const unused = isOwn ? [] : unusedCodes(recipient, asker);
  for (const allowance of [ofPhone, ...unused]) {
    const minutes = await take(db, allowance);
    if (minutes === null) continue;
    if (allowance === OVER_ALL) sayOverAll(minutes);
    refuseTooMany(target);
  }
  return { ofPhone: ofPhone.name, countedIn: unused.map(({ name }) => name) };
}

const isFor = ({ purpose, recipient, asker }: CodeTarget) =>
  and(eq(codes.purpose, purpose), eq(codes.recipient, recipient), inArray(codes.asker, placesOf(asker)));
const hashOf = ({ purpose, recipient }: CodeTarget, code: string) =>
  createHash('sha256').update(`${purpose}:${recipient}:${code}`).digest('hex');

/**
 * A fresh code, refused within a minute of the asker's one before. Whoever confirms one step after the other doesn't wait
 * once she has used it.
 */
async function drawSmsCode(db: Db, target: CodeTarget) {
  const { purpose, recipient } = target;
  const [asker = ''] = placesOf(target.asker);
  await db.execute(sql`select pg_advisory_xact_lock(hashtext(${`code ${purpose} ${recipient} ${asker}`}))`);
  const before = await db
    .select({ id: codes.id, sentAt: codes.sentAt, usedAt: codes.usedAt })
    .from(codes)
    .where(and(eq(codes.purpose, purpose), eq(codes.recipient, recipient), eq(codes.asker, asker)));
  const now = Date.now();
  const isRecent = before.some(
    // A code "from the future" was sent while the clock was ahead: it must not delay the next one.
    ({ sentAt, usedAt }) => Math.abs(now - sentAt.getTime()) < PAUSE_MS && !(purpose === 'REAUTH' && usedAt),
  );
  if (isRecent) fail(429, 'CODE_SENT_RECENTLY', '验证码刚刚发送过，请一分钟后重试');

  const { ofPhone, countedIn } = await countMessage(db, target);
  const code = String(randomInt(1_000_000)).padStart(6, '0');
  const fresh = { codeHash: hashOf(target, code), sentAt: new Date(now), expiresAt: new Date(now + LIFE_MS) };
  const drawn = await insertRow(db, codes, { purpose, recipient, asker, ...fresh, countedIn });
  const earlier = before.map(({ id }) => id);
  const forget = (tx: Db, ids: string[]) => tx.delete(codes).where(inArray(codes.id, ids));
  return {
    send: (database: Db) => sendText(database, { to: recipient, kind: 'CODE', code }),
    /** Until it has gone out, those sent before are good. */
    taken: earlier.length > 0 ? (tx: Db) => forget(tx, earlier) : undefined,
    async refused(tx: Db) {
      await forget(tx, [drawn]);
      for (const name of [ofPhone, ...countedIn]) await giveBack(tx, name);
    },
  };
}

/** Answers what `next` says, once the provider has taken the code. */
export async function sendSmsCode(db: Db, target: CodeTarget, next?: (db: Db) => unknown) {
  const { send, taken, refused } = await drawSmsCode(db, target);
  return new AnswerAfterCommit(async (database) => {
    const fate = await deliver(send(database), database, { taken, refused });
    if (fate === 'TOO_MANY') refuseTooMany(target);
    if (fate !== 'TAKEN') fail(502, 'NOT_SENT', '验证码发送失败，请稍后重试');
    return next?.(database);
  });
}

/**
 * For answers that must not tell whether the phone is known: it is looked up when they are on their way, and what then
 * becomes of the message changes neither pause nor limits.
 */
export async function sendSmsCodeIf(
  isOurs: (db: Db, phone: string) => Promise<boolean>,
  { db, afterCommit }: Pick<Call<'public'>, 'db' | 'afterCommit'>,
  target: CodeTarget,
) {
  const { send, taken } = await drawSmsCode(db, target);
  afterCommit(async (database) => {
    if (await isOurs(database, target.recipient)) await deliver(send(database), database, { taken });
  });
}

/**
 * Counts the try and refuses a wrong code. Call it outside the transaction that the code permits, or a refusal
 * would take the count back; that transaction then begins with `useCode`.
 */
export async function checkCode(db: Db, target: CodeTarget, code: string) {
  const tried = await db
    .update(codes)
    .set({ tries: sql`${codes.tries} + 1` })
    .where(and(isFor(target), isNull(codes.usedAt), gt(codes.expiresAt, new Date()), lt(codes.tries, MOST_TRIES)))
    .returning({ codeHash: codes.codeHash });
  if (tried.length === 0) fail(400, 'CODE_EXPIRED', '验证码已失效，请重新获取');
  const hash = hashOf(target, code.trim());
  if (!tried.some(({ codeHash }) => codeHash === hash)) fail(400, 'CODE_WRONG', '验证码不正确，请检查后重试');
}

/** Uses the code up: of several requests with one code, one passes. */
export async function useCode(db: Db, target: CodeTarget, code: string) {
  const used = await db
    .update(codes)
    .set({ usedAt: new Date() })
    .where(and(isFor(target), isNull(codes.usedAt), eq(codes.codeHash, hashOf(target, code.trim()))))
    .returning({ countedIn: codes.countedIn });
  if (used.length === 0) fail(400, 'CODE_EXPIRED', '验证码已失效，请重新获取');
  for (const name of used.flatMap(({ countedIn }) => countedIn)) await giveBack(db, name);
}
