import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';
import type { EnrollmentType } from '#roster/contract/enrollment-type.ts';

// What a class has to hand in or to confirm: homework and other tasks, what the students did, and what the teacher noted.

/** How one student stands with a task, as the teacher has it on record. */
export const ASSIGNMENT_STATES = ['UNRECORDED', 'COMPLETED', 'MISSING', 'INCOMPLETE'] as const;
export type AssignmentState = (typeof ASSIGNMENT_STATES)[number];

/** How a student answers: with a tick, a text or a picture. */
export const CHECKIN_MODES = ['ONE_CLICK', 'TEXT', 'IMAGE'] as const;
export type CheckinMode = (typeof CHECKIN_MODES)[number];

/** ENTITY is shown to the teacher, ELECTRONIC is handed in online. */
export const ASSIGNMENT_TYPES = ['ENTITY', 'ELECTRONIC'] as const;
export const LIFECYCLE_STATUSES = ['DRAFT', 'PUBLISHED', 'ENDED', 'ARCHIVED'] as const;
export type LifecycleStatus = (typeof LIFECYCLE_STATUSES)[number];
/** The same as pages tell it: a published task waits for its start and then runs until it is ended. */
export type TaskStatus = Exclude<LifecycleStatus, 'PUBLISHED'> | 'NOT_STARTED' | 'IN_PROGRESS';

export const TASK_TRANSITIONS = ['publish', 'withdraw', 'end', 'archive'] as const;
export type TaskTransition = (typeof TASK_TRANSITIONS)[number];

/** What a teacher may do with the tasks of a class. */
export const TASK_ACCESS = ['NONE', 'READ', 'MANAGE'] as const;
export type TaskAccess = (typeof TASK_ACCESS)[number];

export interface CheckinClass {
  id: string;
  name: string;
  role: string;
  groupType: 'CLASS' | 'CLUB';
  access: Exclude<TaskAccess, 'NONE'>;
  /** May grant other teachers of the class access to its tasks. */
  canDelegate: boolean;
}

export interface TaskStats {
  studentCount: number;
  submittedCount: number;
  notSubmittedCount: number;
  /** A whole percentage. */
  completionRate: number;
}

export interface CheckinTask {
  id: string;
  name: string;
  description: string;
  /** ASSIGNMENT is homework. */
  taskType: 'ASSIGNMENT' | 'TASK';
  assignmentType?: (typeof ASSIGNMENT_TYPES)[number] | null;
  mode: CheckinMode;
  status: TaskStatus;
  lifecycleStatus: LifecycleStatus;
  startsAt: string;
  dueAt: string;
  createdAt: string;
  /** The subject's name. */
  category?: string | null;
  notifyStudents: boolean;
  /** Whether students may still hand in once it was due. */
  allowLateSubmission: boolean;
  /** What is handed in waits for the teacher's judgement. */
  enableReview: boolean;
  /** Changes with the task's own transitions, never with a student's state. */
  version: number;
  stats: TaskStats;
}

/** Some tasks of a class. */
export interface ClassTaskList {
  items: CheckinTask[];
  /** There are others, from former terms. */
  hasEarlier: boolean;
}

export type SubmissionStatus = 'PENDING' | 'SUBMITTED' | 'APPROVED' | 'REVISION_REQUIRED' | 'VOID';

/** One student's row of a task. Both versions are 0 until something is stored. */
export interface TaskSubmission {
  taskId: string;
  studentId: string;
  student?: { name: string | null; studentNo: string | null; enrollmentType: EnrollmentType };
  status: SubmissionStatus;
  submittedAt: string | null;
  payload: SubmissionPayload | null;
  feedback?: string | null;
  version: number;
  /** Absent where only what deviates is recorded. */
  assignmentStatus?: AssignmentState;
  assignmentVersion: number;
  remark: string | null;
}

export interface AssignmentStateResult {
  version: number;
  status: AssignmentState;
  remark: string | null;
}

export interface CheckinCollaborator {
  userId: number;
  name: string;
  role: string;
  /** Granted in this class. */
  access: TaskAccess;
  /** In force: an administrator of the school needs no grant. */
  effectiveAccess: TaskAccess;
  authorizationId: string | null;
  authorizationVersion: number;
}

// What is sent

const day = z.optional(z.iso.date());
/** A class, and which of its tasks as `TasksAsked` has them. */
export const taskListQuery = z.object({
  classId: z.uuid(),
  newest: z.optional(z.coerce.number().check(z.int(), z.minimum(1), z.maximum(100))),
  dueFrom: day,
  dueTo: day,
  term: z.optional(z.literal('CURRENT')),
});

export const LONGEST_TASK_NAME = 191;
export const LONGEST_DESCRIPTION = 5000;
export const LONGEST_REMARK = 500;
/** Of what a student hands in. */
export const LONGEST_ANSWER = 5000;
export const PICTURE_MAX_BYTES = 10 * 1024 * 1024;
export const PICTURE_TYPES = ['image/png', 'image/jpeg', 'image/webp'];

const instant = z.iso.datetime({ offset: true });
const off = z._default(z.boolean(), false);

export const newCheckinTask = z.object({
  classId: z.uuid(),
  /** Further classes that get the same task. */
  scopeClassIds: z._default(z.array(z.uuid()).check(z.maxLength(100)), []),
  name: trimmedText(LONGEST_TASK_NAME),
  description: z._default(trimmedText(LONGEST_DESCRIPTION, 0), ''),
  taskType: z.enum(['ASSIGNMENT', 'TASK']),
  assignmentType: z.nullish(z.enum(ASSIGNMENT_TYPES)),
  mode: z.enum(CHECKIN_MODES),
  startsAt: instant,
  dueAt: instant,
  category: z.nullish(trimmedText(100, 0)),
  allowLateSubmission: off,
  notifyStudents: off,
  enableReview: off,
  parentVisible: off,
  answerVisible: off,
  /** What each state looks like and is worth, as the teacher's preferences say. */
  statesConfig: z.nullish(
    z
      .array(z.object({ status: trimmedText(64, 0), color: trimmedText(9, 0), points: z.number() }))
      .check(z.maxLength(32)),
  ),
});
export type CheckinTaskInput = z.input<typeof newCheckinTask>;

/** `text` for a TEXT task, `assetRef` for an IMAGE task: the address that an uploaded picture was given. */
const submissionPayload = z.object({
  text: z.optional(trimmedText(LONGEST_ANSWER, 0)),
  assetRef: z.optional(trimmedText(200, 0)),
  name: z.optional(trimmedText(191, 0)),
  studentNo: z.optional(trimmedText(100, 0)),
  chainNumber: z.optional(z.int()),
});
export type SubmissionPayload = z.output<typeof submissionPayload>;

export const submissionRecording = z.object({ payload: submissionPayload });
export const submissionVoiding = z.object({ reason: trimmedText(500) });
export const submissionReview = z.object({
  targetStatus: z.enum(['APPROVED', 'REVISION_REQUIRED']),
  feedback: z.nullish(trimmedText(LONGEST_REMARK, 0)),
});
export type ReviewTarget = z.output<typeof submissionReview>['targetStatus'];
export const assignmentStateChange = z.object({
  /** Left out for a note alone. */
  targetStatus: z.optional(z.enum(ASSIGNMENT_STATES)),
  remark: z.nullish(trimmedText(LONGEST_REMARK, 0)),
});
export const collaboratorAccess = z.object({ access: z.enum(TASK_ACCESS) });
