/*
 * Seeds a class with a fixed list of chores and moves them on through claimTask, handOutPart and
 * handInPart, so rows and events come from those functions rather than from inserts made by hand.
 * How far a chore gets depends on its parts: null leaves it published, an empty list gets it
 * claimed, and a filled list is handed out with up to two parts handed in. Afterwards the event
 * times are spread out, counted from the day the chore was published.
 */
import { eq, sql } from 'drizzle-orm';
import type { SampleClass } from '#roster/service/sample.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { serviceSubtasks, serviceTaskEvents, serviceTasks } from '../tables.ts';
import { claimTask, handInPart, handOutPart } from './parts.ts';

const DAY_MS = 86_400_000;

const CHORES = [
  {
    title: '整理图书角',
    description: '按类别放好，破损的书单独放一摞。',
    dueInDays: 4,
    parts: ['擦书架', '给书贴标签', '登记借出的书'],
  },
  { title: '布置新学期黑板报', description: null, dueInDays: 9, parts: ['画边框', '写文章'] },
  { title: '给绿植浇水换盆', description: '周五放学前完成。', dueInDays: 2, parts: [] },
  { title: '收集班级意见箱', description: null, dueInDays: null, parts: null },
];

/** Chores at every stage: two in work with parts handed in, one just claimed, one that waits. */
export async function sampleChores(db: Db, { classId, teacherId, studentIds }: SampleClass) {
  // The first student by number holds an office in every class of the sample.
  const [officer = '', ...others] = studentIds;
  for (const [index, { title, description, dueInDays, parts }] of CHORES.entries()) {
    // The first chore is one day old and the fourth is four days old, so no two share a moment.
    const createdAt = new Date(Date.now() - (index + 1) * DAY_MS);
    const dueAt = dueInDays === null ? null : new Date(Date.now() + dueInDays * DAY_MS);
    const taskId = await insertRow(db, serviceTasks, {
      classId,
      title,
      description,
      dueAt,
      createdBy: teacherId,
      createdAt,
    });
    await db.insert(serviceTaskEvents).values({ taskId, eventType: 'PUBLISHED', createdAt });
    // Null and an empty list differ here: null skips the claim, while [] is claimed and then has
    // nothing to hand out.
    if (parts === null) continue;
    await claimTask(db, taskId, officer);
    for (const [place, part] of parts.entries()) {
      // Three places are kept for each chore: chore 0 takes others 0 to 2 and chore 1 takes 3 and
      // 4. The class therefore needs five students besides the officer, and a fourth part in one
      // chore would reach into the next chore's students.
      await handOutPart(db, taskId, officer, { title: part, ownerStudentId: others[index * 3 + place] as string });
    }
    const handedOut = await db.select().from(serviceSubtasks).where(eq(serviceSubtasks.taskId, taskId));
    // Of the three parts of the first chore one stays open; the second chore has both of its parts
    // handed in.
    for (const { id, ownerStudentId } of handedOut.slice(0, 2)) await handInPart(db, id, ownerStudentId as string);
    await spreadOverTime(db, taskId, createdAt);
  }
}

/** What one transaction wrote happened at one moment: here it did so every three hours. */
async function spreadOverTime(db: Db, taskId: string, from: Date) {
  // Place counts from 0 in the order of the ids, so the first event keeps the chore's own time and
  // the third falls six hours later.
  await db.execute(sql`
    update service_task_events e set created_at = ${from.toISOString()}::timestamptz + interval '3 hours' * place
    from (select id, row_number() over (order by id) - 1 as place from service_task_events where task_id = ${taskId}) o
    where e.id = o.id`);
  // Has to run second, because it copies the times that the statement above has just given to the
  // SUBTASK_ASSIGNED events.
  await db.execute(sql`
    update service_subtasks p set created_at = e.created_at from service_task_events e
    where e.subtask_id = p.id and e.event_type = 'SUBTASK_ASSIGNED' and p.task_id = ${taskId}`);
}
