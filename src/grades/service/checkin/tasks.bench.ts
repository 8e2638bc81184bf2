/*
 * Measures how long the client's list of one class's tasks takes when the tables are full. The
 * setup builds five classes under one teacher, each with 50 students, 1,200 tasks and a mark for
 * every pair, 300,000 marks in all. It then signs the teacher in, and the runs ask for the last
 * class built.
 */
import { bench } from 'vitest';
import { type BuiltTeacher, buildTeacher, signInAs } from '#core/service/testing.ts';
import { classMemberships, students } from '#roster/service/tables.ts';
import { buildClass } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { listClassCheckinTasks } from '../../client/class-tasks.ts';
import { assignmentStates, checkinTasks } from './tables.ts';
import { homework } from './testing.ts';

// Three years of homework, every student noted: `npm run bench -- homework`.
const CLASSES = 5;
const STUDENTS = 50;
const TASKS = 1200;
/**
 * 100 tasks with 50 students make 5,000 rows an insert. All 60,000 of a class in one statement
 * would exceed the 65,535 parameters that Postgres takes.
 */
const AT_ONCE = 100;

const service = runTestService();
/**
 * Set by the setup and read by the runs; once filled, it also tells the setup that the school is
 * there.
 */
let classId = '';

const copies = <Value>(count: number, make: (index: number) => Value) =>
  Array.from({ length: count }, (_, index) => make(index));

async function fillClass({ accountId, userId }: BuiltTeacher, id: string) {
  const { db } = service;
  const pupils = await db
    .insert(students)
    .values(copies(STUDENTS, (index) => ({ accountId, fullName: `学生${index}`, studentNo: `${index}` })))
    .returning({ studentId: students.id });
  await db
    .insert(classMemberships)
    .values(pupils.map((pupil) => ({ ...pupil, classId: id, classType: 'CLASS' as const })));
  const tasks = await db
    .insert(checkinTasks)
    .values(copies(TASKS, () => ({ ...homework(), classId: id, createdBy: userId })))
    .returning({ taskId: checkinTasks.id });
  for (let first = 0; first < TASKS; first += AT_ONCE) {
    const some = tasks.slice(first, first + AT_ONCE);
    // Each task is paired with each pupil, so nobody is left without a record.
    const rows = some.flatMap((task) => pupils.map((pupil) => ({ ...task, ...pupil, status: 'COMPLETED' as const })));
    await db.insert(assignmentStates).values(rows);
  }
}

async function fillSchool() {
  if (classId) return; // asked once for the warm-up and once more for the runs
  const teacher = await buildTeacher(service.db);
  // Only the last class is measured; the other four are there as rows that its query should not
  // have to read.
  for (let made = 0; made < CLASSES; made += 1) {
    classId = await buildClass(service.db, teacher.accountId, teacher);
    await fillClass(teacher, classId);
  }
  signInAs(service, teacher);
}

bench('the tasks of a class with 1,200 homeworks', async () => void (await listClassCheckinTasks(classId)), {
  setup: fillSchool,
  iterations: 50,
});
