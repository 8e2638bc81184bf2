/*
 * Fills the database with eight made-up tasks for each class that has an owner, on top of classes,
 * staff and students that must be there already. Dates are counted from today in Shanghai, so the
 * tasks look equally fresh whenever it runs. Each task is inserted first, because its id is needed
 * for what follows: answers where students hand in themselves, marks where the teacher checks
 * homework, and nothing for an ordinary task. Which students are behind comes from their place in
 * a list that is rotated for each class and task.
 */
import { and, eq } from 'drizzle-orm';
import type { SamplePeople } from '#core/service/sample.ts';
import { addCalendarDays, shanghaiToday } from '#core/time/school-dates.ts';
import { classes, classStaff } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import type { AssignmentState } from '../../contract/checkin.ts';
import { chainCheckinMarker } from '../../model/chain-checkin.ts';
import { askedStudents } from './student-states.ts';
import { assignmentStates, checkinGrants, checkinSubmissions, checkinTasks } from './tables.ts';

/** What is set: a task's fields, by days from today, and how many of the class are late, missing or not yet noted. */
interface SampleTask {
  name: string;
  description?: string;
  /** Without one it is an ordinary task. */
  subject?: string;
  /**
   * Counted from today: -1 starts yesterday at 16:40, 1 starts tomorrow at 08:00 and so shows as
   * not started.
   */
  day: number;
  dueDay: number;
  isOver?: boolean;
  /** Handed in by the students themselves. */
  mode?: 'TEXT' | 'ONE_CLICK';
  isChain?: boolean;
  /** How many have not handed in. */
  open?: number;
  /**
   * Read, like `missing`, only for homework that the teacher checks; tasks that students answer
   * themselves go by `open`.
   */
  late?: number;
  missing?: number;
}

// biome-ignore format: a table, one row a line
const TASKS: SampleTask[] = [
  { name: '默写《小石潭记》', subject: '语文', day: -6, dueDay: -5, isOver: true, late: 2, missing: 1 },
  { name: '第五单元单词听写', subject: '英语', day: -5, dueDay: -4, isOver: true, late: 1 },
  { name: '周练 11 订正', description: '订正写在原题旁边，用红笔。', subject: '数学', day: -3, dueDay: 0, late: 3, missing: 2 },
  { name: '物理实验报告', subject: '物理', day: -2, dueDay: 1, late: 1, missing: 4 },
  { name: 'Unit 7 课文朗读', description: '朗读两遍，写下不熟的单词。', subject: '英语', day: -1, dueDay: 2, mode: 'TEXT', open: 24 },
  { name: '准备科技节展示材料', day: 1, dueDay: 8 },
  { name: '社会实践安全承诺', description: `${chainCheckinMarker}\n请家长阅读后由学生确认。`, day: -1, dueDay: 1, isChain: true, open: 9 },
  { name: '练习册第 42–43 页', description: '订正写在原题旁边，用红笔。', subject: '数学', day: -1, dueDay: 0, late: 1, missing: 3 },
];

/**
 * Picked by a student's place in the rotated list, late ones counted in, not by a count of the
 * missing.
 */
const EXCUSES = ['本子忘在家里', '请假，明天补', '只写了一半'];

/** A week of homework in every class, as it looks on the morning after. In one a subject teacher sees to it, too. */
export async function sampleHomework(db: Db, { zhou }: SamplePeople, [firstClass = '']: string[]) {
  // A role that doesn't carry the managing of tasks gives no access by itself; this grant does, as
  // long as the user teaches the class.
  await db.insert(checkinGrants).values({ classId: firstClass, userId: zhou.userId, access: 'MANAGE' });
  const today = shanghaiToday();
  // The offset is written out, so the result doesn't hang on the server's time zone: at(-1,
  // '16:40') is yesterday 08:40 UTC.
  const at = (days: number, time: string) => new Date(`${addCalendarDays(today, days)}T${time}:00+08:00`);
  // The inner join passes over a class without an owner, as a task needs its `createdBy`. The
  // order settles `classIndex`, and with it the rotation below.
  const inClasses = await db
    .select({ classId: classes.id, createdBy: classStaff.userId })
    .from(classes)
    .innerJoin(classStaff, and(eq(classStaff.classId, classes.id), eq(classStaff.role, 'OWNER')))
    .orderBy(classes.name, classes.id);
  for (const [classIndex, { classId, createdBy }] of inClasses.entries()) {
    const studentIds = await askedStudents(db, classId);
    for (const [index, sample] of TASKS.entries()) {
      const { name, description = '', subject, day, dueDay, isOver, mode = 'ONE_CLICK', isChain = false } = sample;
      const [task] = await db
        .insert(checkinTasks)
        .values({
          classId,
          createdBy,
          name,
          description,
          taskType: subject ? 'ASSIGNMENT' : 'TASK',
          isChain,
          assignmentType: subject ? (mode === 'TEXT' ? 'ELECTRONIC' : 'ENTITY') : null,
          mode,
          lifecycleStatus: isOver ? 'ENDED' : 'PUBLISHED',
          startsAt: at(day, day > 0 ? '08:00' : '16:40'),
          dueAt: at(dueDay, '18:00'),
          category: subject,
          allowLateSubmission: true,
          notifyStudents: mode === 'TEXT' || isChain,
          enableReview: false,
          parentVisible: Boolean(subject),
          answerVisible: false,
          createdAt: new Date(at(Math.min(day, -1), '16:30').getTime() + index * 60_000),
        })
        .returning();
      const taskId = task?.id as string;
      // Another few in each task and class.
      const turn = (classIndex * 5 + index * 11) % studentIds.length;
      // The second class (index 1) with the fifth task (index 4) gives 5 + 44 = 49; among 30
      // students that is 19, so the list starts at index 19 and wraps round to index 18.
      const inTurn = [...studentIds.slice(turn), ...studentIds.slice(0, turn)];
      // The first `open` students are left out and have no row. The insert needs at least one row,
      // so with 24 open a class must have more than 24 students who are asked. An ordinary task
      // gets no rows at all, which counts as done for everyone.
      if (mode === 'TEXT' || isChain)
        await sampleAnswers(db, taskId, inTurn.slice(sample.open), at(day, '19:20'), mode);
      else if (subject) await sampleStates(db, taskId, inTurn, sample);
    }
  }
}

async function sampleAnswers(db: Db, taskId: string, studentIds: string[], from: Date, mode: 'TEXT' | 'ONE_CLICK') {
  // Answers come 100 seconds apart: 19:20:00, 19:21:40, 19:23:20. `isLate` keeps its default of
  // false, so each of them counts as completed.
  await db.insert(checkinSubmissions).values(
    studentIds.map((studentId, index) => ({
      taskId,
      studentId,
      status: 'SUBMITTED' as const,
      submittedAt: new Date(from.getTime() + index * 100_000),
      payload: mode === 'TEXT' ? { text: '读了两遍，journey 和 although 还不熟。' } : {},
    })),
  );
}

async function sampleStates(db: Db, taskId: string, studentIds: string[], { late = 0, missing = 0 }: SampleTask) {
  // With 3 late and 2 missing, places 0 to 2 are incomplete, 3 and 4 missing, and the rest
  // completed.
  const stateOf = (index: number): AssignmentState =>
    index < late ? 'INCOMPLETE' : index < late + missing ? 'MISSING' : 'COMPLETED';
  await db.insert(assignmentStates).values(
    studentIds.map((studentId, index) => {
      const status = stateOf(index);
      // With 1 late and 4 missing, places 1 and 2 get the second and third excuse; places 3 and 4
      // lie past the end of the list and stay without a remark.
      return { taskId, studentId, status, remark: status === 'MISSING' ? EXCUSES[index] : null };
    }),
  );
}
