import { createHash, randomInt } from 'node:crypto';
import { and, eq, gt, inArray, isNotNull, isNull, lt, lte, or, sql } from 'drizzle-orm';
import { integer, pgTable, text } from 'drizzle-orm/pg-core';
import { type Allowance, giveBack, take } from '#service/allowances.ts';
import { instant } from '#service/columns.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import { putInOutbox } from '#service/outbox.ts';
import { type Asker, isKnown, placesOf } from './asker.ts';

const LIFE_MS = 5 * 60_000;
const PAUSE_MS = 60_000;
const MOST_TRIES = 5;

export const codes = pgTable('codes', {
  purpose: text('purpose').notNull(),
  recipient: text('recipient').notNull(),
  asker: text('asker').notNull(),
  codeHash: text('code_hash').notNull(),
  sentAt: instant('sent_at').notNull(),
  expiresAt: instant('expires_at').notNull(),
  tries: integer('tries').notNull(),
  usedAt: instant('used_at'),
});

/** What a code is sent for, to whom, and who asks for it: everybody has codes and tries of their own. */
export interface CodeTarget {
  purpose: 'SIGN_IN' | 'CONSOLE_SIGN_IN' | 'BIND_PHONE' | 'REAUTH' | 'RESET_PASSWORD';
  recipient: string;
  asker: Asker;
}

const DAY = 24 * 60;

/** Unused codes that one address has sent to one phone. */
const unusedOf = (phone: string, { address }: Asker): Allowance => ({
  name: `codes ${phone} ${address}`,
  most: 10,
  minutes: DAY,
});
/** A school of 2,000 may sign in at once: only codes that nobody uses count. */
const unusedFrom = ({ address }: Asker): Allowance => ({ name: `codes ${address}`, most: 2000, minutes: 60 });

/** Each message costs money. What strangers use up is not taken from the browsers in which the phone's owner works. */
async function countMessage(db: Db, { purpose, recipient, asker }: CodeTarget) {
  const isOwn = await isKnown(db, asker, { kind: 'PHONE', subject: recipient });
  const ofPhone = { name: `codes ${recipient}${isOwn ? ' known' : ''}`, most: isOwn ? 150 : 50, minutes: DAY };
  for (const allowance of isOwn ? [ofPhone] : [ofPhone, unusedOf(recipient, asker), unusedFrom(asker)]) {
    if (await take(db, allowance)) {
      const wayOn = purpose === 'SIGN_IN' ? '请使用密码登录，或稍后重试' : '请稍后重试';
      fail(429, 'TOO_MANY_CODES', `验证码发送次数过多，${wayOn}`);
    }
  }
}

const isFor = ({ purpose, recipient, asker }: CodeTarget) =>
  and(eq(codes.purpose, purpose), eq(codes.recipient, recipient), inArray(codes.asker, placesOf(asker)));
const hashOf = ({ purpose, recipient }: CodeTarget, code: string) =>
  createHash('sha256').update(`${purpose}:${recipient}:${code}`).digest('hex');

const textCode = (db: Db, phone: string, code: string) =>
  putInOutbox(db, { channel: 'SMS', recipient: phone, text: `课岚网验证码 ${code}，5 分钟内有效，不要告诉他人。` });

/**
 * A fresh code that replaces the asker's one before; refused within a minute of that one. Whoever confirms one step
 * after the other doesn't wait once she has used it.
 */
async function drawSmsCode(db: Db, target: CodeTarget) {
  const { purpose, recipient } = target;
  const [asker = ''] = placesOf(target.asker);
  const code = String(randomInt(1_000_000)).padStart(6, '0');
  const now = Date.now();
  const fresh = {
    codeHash: hashOf(target, code),
    sentAt: new Date(now),
    expiresAt: new Date(now + LIFE_MS),
    tries: 0,
    usedAt: null,
  };
  const [drawn] = await db
    .insert(codes)
    .values({ purpose, recipient, asker, ...fresh })
    .onConflictDoUpdate({
      target: [codes.purpose, codes.recipient, codes.asker],
      set: fresh,
      // A code "from the future" was sent while the clock was ahead: it must not delay the next one.
      setWhere: or(
        lte(codes.sentAt, new Date(now - PAUSE_MS)),
        gt(codes.sentAt, new Date(now + PAUSE_MS)),
        purpose === 'REAUTH' ? isNotNull(codes.usedAt) : undefined,
      ),
    })
    .returning({ purpose: codes.purpose });
  if (!drawn) return fail(429, 'CODE_SENT_RECENTLY', '验证码刚刚发送过，请一分钟后重试');
  await countMessage(db, target);
  return code;
}

export async function sendSmsCode(db: Db, target: CodeTarget) {
  await textCode(db, target.recipient, await drawSmsCode(db, target));
}

/** For answers that must not tell whether the phone is known: a code is always drawn, but not always sent. */
export async function sendSmsCodeIf(known: boolean, db: Db, target: CodeTarget) {
  const code = await drawSmsCode(db, target);
  if (known) await textCode(db, target.recipient, code);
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
  const [used] = await db
    .update(codes)
    .set({ usedAt: new Date() })
    .where(and(isFor(target), isNull(codes.usedAt), eq(codes.codeHash, hashOf(target, code.trim()))))
    .returning({ purpose: codes.purpose });
  if (!used) fail(400, 'CODE_EXPIRED', '验证码已失效，请重新获取');
  await giveBack(db, unusedOf(target.recipient, target.asker).name);
  await giveBack(db, unusedFrom(target.asker).name);
}
