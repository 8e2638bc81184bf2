/*
 * Answers the page agent in the browser, either from a script or, when the settings name a model,
 * by asking that model. Only the last message of a request is used. On the way to the model a
 * request first takes one of the person's few places, is then counted against the quotas of the
 * day, and goes out together with the names known to that person. The places are held in memory,
 * the counts in the database.
 */
import { type SQL, sql } from 'drizzle-orm';
import { date, integer, pgTable } from 'drizzle-orm/pg-core';
import * as z from 'zod';
import { shanghaiToday } from '#core/time/school-dates.ts';
import type { Db } from '#service/database/db.ts';
import type { Api } from '#service/endpoint.ts';
import { fail } from '#service/fail.ts';
import { readSettings } from '#service/settings.ts';
import { askModel } from './assistant-model.ts';
import { namesKnownTo } from './assistant-names.ts';
import { answerByScript } from './assistant-script.ts';

const PAGE_AGENT = '/api/kelvo/v1/page-agent';
const MOST_STEPS = 20;
/** For each person; a task takes five to ten. */
const REQUESTS_A_DAY = 500;
/** The school pays for all of them, and anybody with a phone can register. */
const REQUESTS_A_DAY_OF_ALL = 20_000;
/**
 * Strangers share this number among them, and it is part of the total above.
 */
const REQUESTS_A_DAY_OF_STRANGERS = 500;
/** A task asks one thing after the other; in another tab there may be a second one. */
const AT_ONCE = 3;

/**
 * The user is the key, so there is one row for each person, and a new day overwrites the old one.
 */
const modelRequests = pgTable('model_requests', {
  userId: integer('user_id').primaryKey(),
  day: date('day').notNull(),
  requests: integer('requests').notNull(),
});

/** Only the agent's question is read, which comes last. */
const modelRequest = z.object({
  messages: z.array(z.object({ role: z.enum(['system', 'user']), content: z.string() })).min(1),
});

export function assistantEndpoints(api: Api) {
  api.get(`${PAGE_AGENT}/config`, { access: 'session' }, () => ({
    enabled: true,
    maxSteps: MOST_STEPS,
    modelLabel: readSettings().model ? undefined : '本地演示模型，只会打开页面',
  }));

  // Without a transaction around the handler, the count doesn't wait for the model's answer to be
  // stored.
  api.post(
    `${PAGE_AGENT}/v1/chat/completions`,
    { access: 'account', body: modelRequest, raw: true, transaction: false },
    async ({ db, ctx, body, reply }) => {
      const { model } = readSettings();
      const question = body.messages.at(-1)?.content ?? '';
      if (!model) return answerByScript(question);
      const stop = new AbortController();
      reply.raw.once('close', () => stop.abort()); // the teacher has stopped the task
      return withFewAtOnce(ctx.user.id, async () => {
        await countRequest(db, ctx.user.id);
        return askModel(model, question, await namesKnownTo(db, ctx.user), stop.signal);
      });
    },
  );
}

/**
 * Requests now running for each user in this process; whoever has none has no entry.
 */
const underWay = new Map<number, number>();

async function withFewAtOnce<Answer>(userId: number, ask: () => Promise<Answer>): Promise<Answer> {
  const others = underWay.get(userId) ?? 0;
  if (others >= AT_ONCE) return fail(429, 'BUSY', '芽宝正在处理你的其他任务，请稍后重试');
  // Nothing is awaited between reading the number and writing it, so two requests can't both take
  // the last place.
  underWay.set(userId, others + 1);
  try {
    return await ask();
  } finally {
    // Read afresh, since other requests of the same person may have come or gone during the wait.
    const left = (underWay.get(userId) ?? 1) - 1;
    if (left > 0) underWay.set(userId, left);
    else underWay.delete(userId);
  }
}

async function countRequest(db: Db, userId: number) {
  const day = shanghaiToday();
  const { requests } = modelRequests;
  // A single statement, so requests at the same moment can't lose a count: 4 becomes 5 on the same
  // day, and 1 on another.
  const [count] = await db
    .insert(modelRequests)
    .values({ userId, day, requests: 1 })
    .onConflictDoUpdate({
      target: modelRequests.userId,
      set: { day, requests: sql`case when ${modelRequests.day} = ${day} then ${requests} + 1 else 1 end` },
    })
    .returning({ requests });
  // Both sums include the request just counted. For somebody who is no stranger the second is null
  // and holds nobody up.
  const { rows } = await db.execute<{ all: number; strangers: number | null }>(sql`
    select
      (select sum(requests) from model_requests where day = ${day})::integer as all,
      case when ${isStranger(sql`${userId}::integer`)} then (
        select sum(requests) from model_requests m where day = ${day} and ${isStranger(sql`m.user_id`)}
      )::integer end as strangers`);
  const [today] = rows;
  // The 500th request of a person passes and the 501st doesn't. Refused ones have been counted
  // too.
  const isUsedUp =
    (count?.requests ?? 0) > REQUESTS_A_DAY ||
    (today?.all ?? 0) > REQUESTS_A_DAY_OF_ALL ||
    (today?.strangers ?? 0) > REQUESTS_A_DAY_OF_STRANGERS;
  if (isUsedUp) fail(429, 'QUOTA_REACHED', '今天使用芽宝的次数已用完，请明天再用');
}

/** Who is in no school and has no class. */
const isStranger = (userId: SQL) => sql`not exists (
    select 1 from organization_members o join organizations s on s.id = o.organization_id and s.kind = 'SCHOOL'
    where o.user_id = ${userId} and o.status = 'ACTIVE'
  ) and not exists (select 1 from class_access c where c.user_id = ${userId})`;
