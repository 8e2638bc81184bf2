/*
 * Declares the Postgres tables for cadre grants, leave, chores and duty. Rows refer to classes,
 * students and tasks by plain ids; no foreign keys are declared here, so code that writes a row
 * must see to it that the id exists. Users are integers, while classes and students are UUIDs. The
 * lists of allowed values on text columns are checked by TypeScript and add no constraint in the
 * database.
 */
import { bigint, date, integer, jsonb, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { id, instant, now, version } from '#service/columns.ts';
import { cadreGrantRoles } from '../contract/cadre-grants.ts';
import type { ServiceTaskEvent } from '../contract/service-tasks.ts';

/**
 * The abilities are stored with the grant, so a later change to the defaults of a role leaves
 * existing rows as they are. A null `expiresAt` means that no end was set.
 */
export const cadreGrants = pgTable('cadre_grants', {
  id: id(),
  classId: uuid('class_id').notNull(),
  studentId: uuid('student_id').notNull(),
  role: text('role', { enum: cadreGrantRoles }).notNull(),
  /** Of a 科代表 alone. */
  subjectId: uuid('subject_id'),
  abilities: text('abilities').array().notNull(),
  /** Whether it has passed is judged when the grant is read. */
  expiresAt: instant('expires_at'),
  revokedAt: instant('revoked_at'),
  grantedBy: integer('granted_by').notNull(),
  version: version(),
  createdAt: now('created_at'),
});

/**
 * There is no class here: readers find it through the student's memberships, so a plan follows a
 * student who changes class. A missing reason is an empty string, never null. The status is
 * spelled CANCELED, unlike the CANCELLED of the chores.
 */
export const leavePlans = pgTable('leave_plans', {
  id: id(),
  studentId: uuid('student_id').notNull(),
  startDate: date('start_date').notNull(),
  /** The last day of leave. */
  endDate: date('end_date').notNull(),
  reason: text('reason').notNull().default(''),
  status: text('status', { enum: ['ACTIVE', 'CANCELED'] })
    .notNull()
    .default('ACTIVE'),
  setByUserId: integer('set_by_user_id').notNull(),
  createdAt: now('created_at'),
  updatedAt: now('updated_at'),
});

/** When a chore is archived is judged when it is read. */
export const serviceTasks = pgTable('service_tasks', {
  id: id(),
  classId: uuid('class_id').notNull(),
  title: text('title').notNull(),
  description: text('description'),
  dueAt: instant('due_at'),
  status: text('status', { enum: ['PUBLISHED', 'CLAIMED', 'COMPLETED', 'CANCELLED'] })
    .notNull()
    .default('PUBLISHED'),
  claimedByStudentId: uuid('claimed_by_student_id'),
  createdBy: integer('created_by').notNull(),
  completedAt: instant('completed_at'),
  version: version(),
  createdAt: now('created_at'),
});

/**
 * A part of a chore, tied to it by `taskId`, with a status and a version of its own. The owner may
 * be null.
 */
export const serviceSubtasks = pgTable('service_subtasks', {
  id: id(),
  taskId: uuid('task_id').notNull(),
  title: text('title').notNull(),
  status: text('status', { enum: ['ASSIGNED', 'SUBMITTED', 'APPROVED', 'REJECTED', 'CANCELLED'] })
    .notNull()
    .default('ASSIGNED'),
  ownerStudentId: uuid('owner_student_id'),
  version: version(),
  createdAt: now('created_at'),
});

/**
 * The database gives out the ids, so an insert leaves them out. They are read as JavaScript
 * numbers, which are exact up to 2^53 - 1. `$type` shapes the metadata for the compiler only and
 * checks nothing at run time.
 */
export const serviceTaskEvents = pgTable('service_task_events', {
  id: bigint('id', { mode: 'number' }).primaryKey().generatedAlwaysAsIdentity(),
  taskId: uuid('task_id').notNull(),
  eventType: text('event_type', {
    enum: ['PUBLISHED', 'CLAIMED', 'SUBTASK_ASSIGNED', 'SUBMITTED', 'APPROVED', 'REJECTED'],
  }).notNull(),
  actorStudentId: uuid('actor_student_id'),
  subtaskId: uuid('subtask_id'),
  metadata: jsonb('metadata').$type<ServiceTaskEvent['metadata']>().notNull().default({}),
  createdAt: now('created_at'),
});

/** Layout and assignments are read by the contract of the duty roster. */
export const dutyRosters = pgTable('duty_rosters', {
  id: id(),
  classId: uuid('class_id').notNull(),
  name: text('name').notNull(),
  startDate: date('start_date').notNull(),
  cycleDays: integer('cycle_days').notNull(),
  layout: jsonb('layout'),
  assignments: jsonb('assignments').notNull().default([]),
  updatedBy: integer('updated_by').notNull(),
  version: version(),
  createdAt: now('created_at'),
  updatedAt: now('updated_at'),
});

/**
 * A layout is required here but optional in a roster, so a roster without one cannot be copied as
 * it stands. No column points back to the roster; the row holds the class and the name.
 */
export const dutySnapshots = pgTable('duty_snapshots', {
  id: id(),
  classId: uuid('class_id').notNull(),
  name: text('name').notNull(),
  layout: jsonb('layout').notNull(),
  assignments: jsonb('assignments').notNull(),
  createdBy: integer('created_by').notNull(),
  createdAt: now('created_at'),
});
