import { fail } from '#service/fail.ts';

const MOST = 10;
const WINDOW_MS = 10 * 60_000;
const MOST_KEPT = 10_000;

const failures = new Map<string, { count: number; until: number }>();

/** Counts a try for an identifier before its password is looked at, so that parallel guesses count as well. */
export function countTry(identifier: string) {
  const now = Date.now();
  const before = failures.get(identifier);
  const entry = before && before.until > now ? before : { count: 0, until: now + WINDOW_MS };
  if (entry.count >= MOST) {
    const minutes = Math.ceil((entry.until - now) / 60_000);
    fail(429, 'TOO_MANY_TRIES', `密码错误次数过多，请 ${minutes} 分钟后再试，或使用验证码登录`);
  }
  entry.count += 1;
  failures.delete(identifier); // the map keeps the order of the last try
  failures.set(identifier, entry);
  const [oldest] = failures.keys();
  if (failures.size > MOST_KEPT && oldest !== undefined) failures.delete(oldest);
}

export const forgetTries = (identifier: string) => failures.delete(identifier);
