import type { SamplePeople } from '#core/service/sample.ts';
import { addCalendarDays, shanghaiToday } from '#core/time/school-dates.ts';
import type { Db } from '#service/database/db.ts';
import { defaultTaskCategory, newPersonalTaskId, type PersonalTaskPriority } from '../personal/tasks/personal-task.ts';
import { appendPersonalTasks } from './personal-tasks.ts';

const TODOS: [daysFromToday: number, priority: PersonalTaskPriority, title: string, remark: string | null][] = [
  [-1, 'P1', '提交期中成绩分析', '年级组要求附错题统计'],
  [0, 'P2', '准备家长会发言提纲', null],
  [1, 'P3', '统计夏季校服尺码', '先收回执，再汇总'],
  [8, 'P2', '预约体检车', null],
];

/** What a teacher still has to do this week, and one thing that is late. */
export async function sampleTodos(db: Db, { lin }: SamplePeople) {
  const todos = TODOS.map(([daysFromToday, priority, title, remark]) => ({
    id: newPersonalTaskId(),
    title,
    dueOn: addCalendarDays(shanghaiToday(), daysFromToday),
    priority,
    category: defaultTaskCategory,
    classId: null,
    className: null,
    remark,
    attachments: [],
  }));
  await appendPersonalTasks(db, { user: { id: lin.userId }, confinedTo: null }, todos);
}
