/*
 * Defines the form, its defaults, its check and its conversion into a request, all without React
 * or the network. refusalOf has to pass before taskInputOf is called, since the conversion does
 * not check the times and toISOString throws on an invalid date. Both take the form together with
 * surroundings that it does not hold itself, such as the classes and the resolved subject.
 */
import { localDateString, localDateTimeString } from '#core/kit/calendar-days.ts';
import type { AssignmentPreferences } from '#shell/preferences/model/assignments.ts';
import {
  type CheckinMode,
  type CheckinTask,
  type CheckinTaskInput,
  LONGEST_DESCRIPTION,
} from '../../../contract/checkin.ts';

export interface TaskForm {
  name: string;
  description: string;
  /** As a field for local times has it: 2026-09-01T08:05. */
  startsAt: string;
  dueAt: string;
  mode: CheckinMode;
  taskType: CheckinTask['taskType'];
  assignmentType: 'ENTITY' | 'ELECTRONIC';
  allowLateSubmission: boolean;
  notifyStudents: boolean;
  enableReview: boolean;
  /**
   * The choice made in the select, empty until then. The request takes the resolved subject from
   * the surroundings, not this field.
   */
  category: string;
  /** These three are as the teacher's preferences say, until they are set here. */
  parentVisible?: boolean;
  answerVisible?: boolean;
  /**
   * Not sent itself; CreateTaskDialog turns it into a prefix or an empty one.
   */
  prefixEnabled?: boolean;
}

export interface TaskFormProps {
  form: TaskForm;
  change: (patch: Partial<TaskForm>) => void;
}

const HOUR_MS = 3_600_000;

/**
 * Adds elapsed milliseconds and formats the result as local time, so passing midnight needs no
 * case of its own.
 */
export function localDateTimeAfterHours(hours: number, now = new Date()): string {
  return localDateTimeString(new Date(now.getTime() + hours * HOUR_MS));
}

export function tomorrowNoon(now = new Date()): string {
  // Date carries a day past the end of the month over: 31 December plus one is 1 January. Counting
  // a calendar day instead of 24 hours keeps a clock change from shifting the date.
  const tomorrow = new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1);
  return `${localDateString(tomorrow)}T12:00`;
}

/**
 * Both times come from the same now, so the due time lies after the start: at 23:05 they are 00:05
 * and 12:00 of the next day.
 */
export const newTaskForm = (now = new Date()): TaskForm => ({
  name: '',
  description: '',
  startsAt: localDateTimeAfterHours(1, now),
  dueAt: tomorrowNoon(now),
  mode: 'ONE_CLICK',
  taskType: 'ASSIGNMENT',
  assignmentType: 'ENTITY',
  allowLateSubmission: true,
  notifyStudents: false,
  enableReview: false,
  category: '',
});

interface Surroundings {
  classIds: readonly string[];
  subject: string;
  /**
   * When empty, it is dropped together with its separator.
   */
  prefix: string;
  preferences: AssignmentPreferences;
}

/** Said beside the field that counts the letters. */
export const TOO_LONG = '说明超出字数限制，请精简后再发布。';

/** What is wrong with the form, or undefined. */
export function refusalOf(form: TaskForm, { classIds, subject }: Surroundings): string | undefined {
  // The checks run in this order and the first that fails is the one reported.
  if (classIds.length === 0 || !form.name.trim()) return '请选择至少一个班级并填写任务名称。';
  if (form.taskType === 'ASSIGNMENT' && !subject) return '请先在“设置 → 数据”中维护学科列表。';
  // A date and time without an offset is read as local time; an empty or incomplete one gives NaN.
  const [start, due] = [Date.parse(form.startsAt), Date.parse(form.dueAt)];
  if (Number.isNaN(start) || Number.isNaN(due)) return '请填写定时发送和截止时间。';
  if (due <= start) return '截止时间必须晚于开始时间。';
  // Measures the trimmed text, as that is what is sent. Passing this last check returns undefined.
  if (form.description.trim().length > LONGEST_DESCRIPTION) return TOO_LONG;
}

export function taskInputOf(
  form: TaskForm,
  { classIds, subject, prefix, preferences }: Surroundings,
): CheckinTaskInput {
  // The default only satisfies the type for an empty list, which refusalOf has already turned
  // away. ['a', 'c', 'b'] gives 'a' and ['c', 'b'].
  const [classId = '', ...scopeClassIds] = classIds;
  const isAssignment = form.taskType === 'ASSIGNMENT';
  // For a task the spread of false adds no keys, so the homework fields are absent, while category
  // and statesConfig are sent as null.
  return {
    name: [prefix, form.name.trim()].filter(Boolean).join(' · '),
    description: form.description.trim(),
    startsAt: new Date(form.startsAt).toISOString(),
    dueAt: new Date(form.dueAt).toISOString(),
    classId,
    mode: form.mode,
    taskType: form.taskType,
    ...(isAssignment && {
      assignmentType: form.assignmentType,
      allowLateSubmission: form.allowLateSubmission,
      enableReview: form.enableReview,
      parentVisible: form.parentVisible ?? preferences.parentVisibleDefault,
      answerVisible: form.answerVisible ?? preferences.answerVisibleDefault,
    }),
    notifyStudents: form.notifyStudents,
    category: isAssignment ? subject : null,
    statesConfig: isAssignment ? preferences.states : null,
    scopeClassIds,
  };
}
