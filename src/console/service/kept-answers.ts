import type { Db } from '#service/database/db.ts';
import { beijingToday } from '../model/formats.ts';

/** Shorter than the minute after which an open page asks again: or it would be told the same twice. */
const KEPT_MS = 55_000;
const MOST_KEPT = 500;

type Kept = Map<string, { until: number; answer: Promise<unknown> }>;
const keptFor = new WeakMap<Db, Kept>();

/**
 * What is counted over everybody takes a while, in which others wait for the database: it is read once a minute, however
 * many ask, and never for the day before. `question` names the answer.
 */
export function keptAnswer<Answer>(db: Db, question: string, read: () => PromiseLike<Answer>): Promise<Answer> {
  const key = `${beijingToday()} ${question}`;
  const kept: Kept = keptFor.get(db) ?? new Map();
  keptFor.set(db, kept);
  const known = kept.get(key);
  if (known && known.until > Date.now()) return known.answer as Promise<Answer>;
  const answer = (async () => await read())(); // a query runs anew whenever it is waited for
  kept.delete(key);
  kept.set(key, { until: Date.now() + KEPT_MS, answer });
  const [oldest] = kept.keys();
  if (kept.size > MOST_KEPT && oldest !== undefined) kept.delete(oldest);
  answer.catch(() => kept.delete(key));
  return answer;
}
