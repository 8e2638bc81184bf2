import { type Allowance, giveBack, renew, take } from '#service/allowances.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import { type Asker, isKnown, placesOf } from './asker.ts';
import type { Identity } from './registration.ts';

const HOUR = 60;

/** Guesses at one account from one place. */
const guesses = (account: string, place: string): Allowance => ({
  name: `password ${account} ${place}`,
  most: 10,
  minutes: 10,
});
/** Guesses at all accounts: more than 2,000 people mistype in an hour, and too few to try a word on every phone. */
const guessesFrom = (address: string): Allowance => ({ name: `password ${address}`, most: 600, minutes: HOUR });

async function takeGuess(db: Db, allowance: Allowance, otherWay = '') {
  const minutes = await take(db, allowance);
  if (minutes) fail(429, 'TOO_MANY_TRIES', `密码错误次数过多，请 ${minutes} 分钟后重试${otherWay}`);
}

/**
 * Counts a try before its password is looked at, so that parallel guesses count as well; answers what to do when it was
 * right. Strangers who guess at an account keep nobody out who has signed in to it in the same browser before.
 */
export async function countSignIn(db: Db, identity: Identity, asker: Asker): Promise<() => Promise<void>> {
  const { browser, address } = asker;
  const isOwn = browser !== null && (await isKnown(db, asker, identity));
  const ofAccount = guesses(identity.subject, isOwn ? browser : address);
  const ofAddress = guessesFrom(address);
  // A code opens the account of a phone alone: students have none, and who signs in by mail may have another.
  const otherWay = identity.kind === 'PHONE' ? '，或使用验证码登录' : '';
  if (!isOwn) await takeGuess(db, ofAddress, otherWay);
  await takeGuess(db, ofAccount, otherWay);
  return async () => {
    await renew(db, ofAccount.name);
    if (!isOwn) await giveBack(db, ofAddress.name);
  };
}

/** A new password deserves new tries. */
export async function forgetGuesses(db: Db, account: string, asker: Asker) {
  for (const place of placesOf(asker)) await renew(db, guesses(account, place).name);
}

/** Counts as `countSignIn` does, for a signed-in user who is asked for the password once more. */
export async function countPassword(db: Db, userId: number): Promise<() => Promise<void>> {
  const ofUser = guesses(`of user ${userId}`, 'here');
  await takeGuess(db, ofUser);
  return () => renew(db, ofUser.name);
}
