/*
 * Turns what is known of a class and a day into a short list of links to the work still to be
 * done. The order of the pushes is the order of importance: missing class, missing students, tasks
 * due, attendance, exams without scores. The list is cut only at the end, so a new kind of
 * reminder must be pushed at the place its importance deserves.
 */
import type { OpenedRoll } from '#attendance/model/attendance-sessions.ts';
import { anyException } from '#attendance/model/attendance-status.ts';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { localDateString } from '#core/kit/calendar-days.ts';
import type { CheckinTask, TaskStats } from '#grades/contract/checkin.ts';
import type { Exam } from '#grades/contract/exam-lists.ts';
import { withClassId } from '../navigation/route-links.ts';
import type { AttendanceCounts } from './attendance-counts.ts';

export interface WorkbenchReminder {
  id: string;
  title: string;
  meta: string;
  to: string;
  /** The roll it speaks of, which is not always that of the present part of the day. */
  state?: OpenedRoll;
}

type DueTask = Pick<CheckinTask, 'id' | 'name' | 'status' | 'lifecycleStatus' | 'dueAt'> & {
  stats: Pick<TaskStats, 'notSubmittedCount'>;
};

const MOST_REMINDERS = 5;
/**
 * Applied to both status fields of a task: one of them saying it is over is enough to leave the
 * task out.
 */
const isOver = (status: string) => status === 'ENDED' || status === 'ARCHIVED';

/** What needs the teacher on that day, the most basic first. What is not known is left out. */
export function buildWorkbenchReminders({
  classes,
  selectedClass,
  tasks = [],
  counts,
  exams = [],
  date,
  isAddedByOthers = false,
}: {
  classes?: readonly ClassRecord[];
  selectedClass?: ClassRecord;
  tasks?: readonly DueTask[];
  counts?: AttendanceCounts;
  exams?: readonly Exam[];
  date: string;
  /** Her school has its classes already, and somebody else decides which are hers. */
  isAddedByOthers?: boolean;
}): WorkbenchReminder[] {
  // `||` rather than `??`, so that an empty name gets the general wording too.
  const className = selectedClass?.name || '当前班级';
  const inClass = (path: string) => withClassId(path, selectedClass?.id);
  const reminders: WorkbenchReminder[] = [];

  // Only a list known to be empty counts. With `classes` undefined the comparison is false, and
  // nobody is told to create a class before the list is there.
  if (classes?.length === 0) {
    reminders.push(
      isAddedByOthers
        ? {
            id: 'no-class',
            title: '你还没有加入班级',
            meta: '请联系班主任或学校管理员，把你加入任教班级',
            to: '/class/roster',
          }
        : { id: 'first-class', title: '创建第一个班级', meta: '创建班级并导入真实学生名册', to: '/onboarding' },
    );
  }
  if (selectedClass?.studentCount === 0) {
    reminders.push({
      id: 'roster',
      title: `${selectedClass.name} 还没有学生`,
      meta: '进入班级信息与名册，按字段自动导入学生',
      to: `${inClass('/class/roster')}&manage=roster`,
    });
  }
  // The filters yield a new array, so sorting in place does not touch the caller's tasks. Dates
  // that can't be parsed go first, as they would have no day to compare; the day is the local one
  // of the due moment.
  const dueThen = tasks
    .filter((task) => !isOver(task.status) && !isOver(task.lifecycleStatus))
    .filter(({ dueAt }) => !Number.isNaN(Date.parse(dueAt)) && localDateString(new Date(dueAt)) === date)
    .sort((a, b) => Date.parse(a.dueAt) - Date.parse(b.dueAt));
  for (const { id, name, stats } of dueThen) {
    const meta = `${className} · 未提交 ${stats.notSubmittedCount} 人`;
    reminders.push({ id: `task-${id}`, title: name, meta, to: inClass('/tasks/assignments') });
  }
  const attendance = { to: inClass('/class/attendance'), state: { date, session: 'morning' } } as const;
  if (counts && counts.unrecorded > 0) {
    const title = `还有 ${counts.unrecorded} 名学生考勤未记录`;
    reminders.push({ id: 'attendance-unrecorded', title, meta: `${className} · 上午到校`, ...attendance });
  }
  if (counts && counts.abnormal > 0) {
    const title = `有 ${counts.abnormal} 名学生考勤异常`;
    reminders.push({ id: 'attendance-abnormal', title, meta: `${anyException}记录需要复核`, ...attendance });
  }
  for (const exam of exams.filter(({ occurredOn, scoreCount }) => occurredOn === date && scoreCount === 0)) {
    const title = `「${exam.title}」还没有成绩`;
    reminders.push({ id: `exam-${exam.id}`, title, meta: exam.subjectName, to: inClass('/data/grades') });
  }
  // With four tasks due and both attendance reminders there are six: the one for abnormal
  // attendance is cut, and so is each exam.
  return reminders.slice(0, MOST_REMINDERS);
}
