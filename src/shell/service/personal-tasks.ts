import { and, desc, eq, sql } from 'drizzle-orm';
import { boolean, integer, json, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import * as z from 'zod';
import { instant } from '#service/columns.ts';
import type { Db } from '#service/database/db.ts';
import type { Api } from '#service/endpoint.ts';
import { notFound } from '#service/fail.ts';
import type { SessionContext } from '#service/request-context.ts';
import { versionConflict } from '#service/versioned-update.ts';
import { coursewareFileMaxBytes } from '../personal/courseware/courseware.ts';
import {
  MOST_PERSONAL_TASKS,
  personalTaskLimits as most,
  personalTaskPriorities,
  type TaskAttachment,
  todoAttachmentMax,
} from '../personal/tasks/personal-task.ts';

const lists = pgTable('personal_task_lists', {
  userId: integer('user_id').primaryKey(),
  version: integer('version').notNull(),
});

const tasks = pgTable('personal_tasks', {
  userId: integer('user_id').notNull(),
  id: text('id').notNull(),
  title: text('title').notNull(),
  dueOn: text('due_on').notNull(),
  priority: text('priority', { enum: personalTaskPriorities }).notNull(),
  category: text('category').notNull(),
  /** The account in which it was made. */
  accountId: uuid('account_id'),
  classId: text('class_id'),
  className: text('class_name'),
  remark: text('remark'),
  attachments: json('attachments').$type<TaskAttachment[]>().notNull(),
  completed: boolean('completed').notNull().default(false),
  createdAt: instant('created_at').notNull(),
});

const words = (limit: number) => z.string().min(1).max(limit);
const attachment = z.object({
  id: words(100),
  name: words(191),
  mimeType: words(150),
  size: z.int().min(1).max(coursewareFileMaxBytes),
});
const changeable = {
  title: words(most.title),
  dueOn: z.string().regex(/^\d{4}-\d{2}-\d{2}$/),
  priority: z.enum(personalTaskPriorities),
  category: words(most.category),
  remark: words(most.remark).nullable(),
  attachments: z.array(attachment).max(todoAttachmentMax),
};
const sentTasks = z.object({
  items: z
    .array(
      z.object({
        id: words(most.id),
        ...changeable,
        classId: words(most.class).nullable(),
        className: words(most.class).nullable(),
      }),
    )
    .min(1)
    .max(MOST_PERSONAL_TASKS),
});
const sentPatch = z
  .object({ completed: z.boolean(), ...changeable })
  .partial()
  .extend({ expectedVersion: z.int().min(0) })
  .refine((patch) => Object.keys(patch).length > 1);

type Owner = Pick<SessionContext, 'confinedTo' | 'accountId'> & { user: { id: number } };

/** The user's own tasks, in whichever account they were made, as far as the session reaches. */
const areOwn = ({ user, confinedTo }: Owner) =>
  and(eq(tasks.userId, user.id), confinedTo ? eq(tasks.accountId, confinedTo) : undefined);

/** Newest first; of too many, those that are done are left out first. The version is read first: should a write come between, the next one with this version is refused. */
async function listOf(db: Db, owner: Owner) {
  const userId = owner.user.id;
  const [list] = await db.select({ version: lists.version }).from(lists).where(eq(lists.userId, userId));
  const items = await db
    .select()
    .from(tasks)
    .where(areOwn(owner))
    .orderBy(tasks.completed, desc(tasks.createdAt))
    .limit(MOST_PERSONAL_TASKS);
  items.sort((a, b) => b.createdAt.getTime() - a.createdAt.getTime());
  return { version: list?.version ?? 0, items: items.map(({ userId: _, accountId: __, ...task }) => task) };
}

export async function appendPersonalTasks(
  db: Db,
  { user, accountId }: Owner,
  items: z.output<typeof sentTasks>['items'],
) {
  const userId = user.id;
  // First the list: it lets one writer in at a time.
  await db
    .insert(lists)
    .values({ userId, version: 1 })
    .onConflictDoUpdate({ target: lists.userId, set: { version: sql`${lists.version} + 1` } });
  // They arrive newest first, and a moment between them keeps them so.
  const now = Date.now();
  const added = items.map((task, index) => ({ ...task, userId, accountId, createdAt: new Date(now - index) }));
  await db.insert(tasks).values(added).onConflictDoNothing();
}

const PERSONAL_TASKS = '/api/kelvo/v1/personal/tasks';
/** As many tasks as one list holds, each with its longest remark and all attachments. */
const MOST_BYTES = 8 * 1024 * 1024;

/** The answer to each write is the list as it is then: kept for every tick of a todo, it would fill the disk. */
const write = {
  access: 'session',
  bodyLimit: MOST_BYTES,
  right: () => undefined, // everybody has a list of her own
  complete: ({ db, ctx }: { db: Db; ctx: SessionContext }) => listOf(db, ctx),
} as const;

export function personalTaskEndpoints(api: Api) {
  api.get(PERSONAL_TASKS, { access: 'session' }, ({ db, ctx }) => listOf(db, ctx));

  api.post(PERSONAL_TASKS, { ...write, body: sentTasks }, ({ db, ctx, body }) =>
    appendPersonalTasks(db, ctx, body.items),
  );

  api.patch(
    `${PERSONAL_TASKS}/:taskId`,
    { ...write, params: z.object({ taskId: words(most.id) }), body: sentPatch },
    async ({ db, ctx, params, body: { expectedVersion, ...patch } }) => {
      const userId = ctx.user.id;
      const [list] = await db
        .update(lists)
        .set({ version: sql`${lists.version} + 1` })
        .where(and(eq(lists.userId, userId), eq(lists.version, expectedVersion)))
        .returning();
      if (!list) return versionConflict();
      const isTask = and(areOwn(ctx), eq(tasks.id, params.taskId));
      const [task] = await db.update(tasks).set(patch).where(isTask).returning({ id: tasks.id });
      if (!task) notFound('待办');
    },
  );
}
