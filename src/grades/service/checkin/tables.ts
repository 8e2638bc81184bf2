/*
 * Lays down what is stored of check-ins: the tasks of a class, what each student handed in, what
 * the teacher marked, and who was granted access. Submissions and marks hang on a task and a
 * student, and are kept apart so that a mark can override an answer without touching it. Their
 * `version` guards against two writers at once.
 */
import { boolean, integer, jsonb, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { id, instant, now, version } from '#service/columns.ts';
import {
  ASSIGNMENT_STATES,
  ASSIGNMENT_TYPES,
  CHECKIN_MODES,
  LIFECYCLE_STATUSES,
  type SubmissionPayload,
  TASK_ACCESS,
} from '../../contract/checkin.ts';

/**
 * `taskType` and `isChain` together tell three kinds apart: homework, ordinary tasks and chain
 * check-ins, which are of type TASK. Students can't hand in what has the assignment type ENTITY.
 */
export const checkinTasks = pgTable('checkin_tasks', {
  id: id(),
  classId: uuid('class_id').notNull(),
  createdBy: integer('created_by').notNull(),
  name: text('name').notNull(),
  description: text('description').notNull(),
  taskType: text('task_type', { enum: ['ASSIGNMENT', 'TASK'] }).notNull(),
  isChain: boolean('is_chain').notNull(),
  assignmentType: text('assignment_type', { enum: ASSIGNMENT_TYPES }),
  mode: text('mode', { enum: CHECKIN_MODES }).notNull(),
  lifecycleStatus: text('lifecycle_status', { enum: LIFECYCLE_STATUSES }).notNull().default('PUBLISHED'),
  startsAt: instant('starts_at').notNull(),
  dueAt: instant('due_at').notNull(),
  category: text('category'),
  allowLateSubmission: boolean('allow_late_submission').notNull(),
  notifyStudents: boolean('notify_students').notNull(),
  enableReview: boolean('enable_review').notNull(),
  parentVisible: boolean('parent_visible').notNull(),
  answerVisible: boolean('answer_visible').notNull(),
  statesConfig: jsonb('states_config'),
  version: version(),
  createdAt: now('created_at'),
});
export type TaskRow = typeof checkinTasks.$inferSelect;

/**
 * One row for a task and student: `store` upserts on that pair, which Postgres allows only with a
 * unique index on it. `listTasks` names this table and its key columns in raw SQL, so a rename
 * must be made there too.
 */
export const checkinSubmissions = pgTable('checkin_submissions', {
  taskId: uuid('task_id').notNull(),
  studentId: uuid('student_id').notNull(),
  status: text('status', { enum: ['SUBMITTED', 'APPROVED', 'REVISION_REQUIRED', 'VOID'] }).notNull(),
  submittedAt: now('submitted_at'),
  /** Handed in after the due time; what the teacher enters never is. */
  isLate: boolean('is_late').notNull().default(false),
  payload: jsonb('payload').$type<SubmissionPayload>().notNull(),
  pictureId: uuid('picture_id'),
  feedback: text('feedback'),
  version: version(),
  updatedAt: now('updated_at'),
});

/**
 * Needs the same unique pair, and is named in the same raw SQL. Dropping a mark empties `status`
 * but keeps the row, and so the remark.
 */
export const assignmentStates = pgTable('assignment_states', {
  taskId: uuid('task_id').notNull(),
  studentId: uuid('student_id').notNull(),
  /** Absent where there is a note alone. */
  status: text('status', { enum: ASSIGNMENT_STATES }),
  remark: text('remark'),
  version: version(),
  updatedAt: now('updated_at'),
});

/**
 * Access is looked up by class and user, and counts on one grant at most for the two.
 */
export const checkinGrants = pgTable('checkin_grants', {
  id: id(),
  classId: uuid('class_id').notNull(),
  userId: integer('user_id').notNull(),
  access: text('access', { enum: TASK_ACCESS }).notNull(),
  version: version(),
});
