import { sql } from 'drizzle-orm';
import { date, integer, pgTable } from 'drizzle-orm/pg-core';
import * as z from 'zod';
import { shanghaiToday } from '#core/time/school-dates.ts';
import type { Db } from '#service/database/db.ts';
import type { Api } from '#service/endpoint.ts';
import { fail } from '#service/fail.ts';
import { readSettings } from '#service/settings.ts';
import { askModel, type ModelRequest } from './assistant-model.ts';
import { namesKnownTo } from './assistant-names.ts';
import { answerByScript } from './assistant-script.ts';

const PAGE_AGENT = '/api/kelvo/v1/page-agent';
const MOST_STEPS = 20;
/** A task takes five to ten. */
const REQUESTS_A_DAY = 500;

const modelRequests = pgTable('model_requests', {
  userId: integer('user_id').primaryKey(),
  day: date('day').notNull(),
  requests: integer('requests').notNull(),
});

/** Only what the assistant sends: whatever else a model understands is not for the page to choose. */
const modelRequest: z.ZodType<ModelRequest> = z.object({
  messages: z.array(z.object({ role: z.enum(['system', 'user']), content: z.string() })).min(1),
  tools: z.array(z.unknown()).optional(),
  tool_choice: z.unknown().optional(),
  parallel_tool_calls: z.boolean().optional(),
});

export function assistantEndpoints(api: Api) {
  api.get(`${PAGE_AGENT}/config`, { access: 'session' }, () => ({
    enabled: true,
    maxSteps: MOST_STEPS,
    modelLabel: readSettings().model ? undefined : '本地演示模型，只会打开页面',
  }));

  api.post(
    `${PAGE_AGENT}/v1/chat/completions`,
    { access: 'account', body: modelRequest, raw: true, transaction: false },
    async ({ db, ctx, body, reply }) => {
      const { model } = readSettings();
      if (!model) return answerByScript(body);
      await countRequest(db, ctx.user.id);
      const stop = new AbortController();
      reply.raw.once('close', () => stop.abort()); // the teacher has stopped the task
      return askModel(model, body, await namesKnownTo(db, ctx.user), stop.signal);
    },
  );
}

async function countRequest(db: Db, userId: number) {
  const day = shanghaiToday();
  const { requests } = modelRequests;
  const [count] = await db
    .insert(modelRequests)
    .values({ userId, day, requests: 1 })
    .onConflictDoUpdate({
      target: modelRequests.userId,
      set: { day, requests: sql`case when ${modelRequests.day} = ${day} then ${requests} + 1 else 1 end` },
    })
    .returning({ requests });
  if (count && count.requests > REQUESTS_A_DAY) fail(429, 'QUOTA_REACHED', '今天使用芽宝的次数已满，请明天再试');
}
