import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';

/** A chore that the class does for itself: published by the teacher, claimed by an officer, done in parts. */
export interface ClassServiceTask {
  id: string;
  title: string;
  description: string | null;
  dueAt: string | null;
  status: 'PUBLISHED' | 'CLAIMED' | 'COMPLETED' | 'ARCHIVED' | 'CANCELLED';
  claimedByStudentId: string | null;
  /** In the order in which they were handed out. */
  subtasks: ServiceSubtask[];
  /** The oldest first. */
  events: ServiceTaskEvent[];
}

export interface ServiceSubtask {
  id: string;
  title: string;
  status: 'ASSIGNED' | 'SUBMITTED' | 'APPROVED' | 'REJECTED' | 'CANCELLED';
  version: number;
  ownerStudentId: string | null;
  /** May be empty. */
  ownerName: string;
}

export interface ServiceTaskEvent {
  id: string;
  /** PUBLISHED, CLAIMED, SUBTASK_ASSIGNED, SUBMITTED, APPROVED, REJECTED; others may come. */
  eventType: string;
  actorStudentId: string | null;
  subtaskId: string | null;
  metadata: {
    ownerStudentId?: string;
    /** false: the child had left the class, and got no point. */
    isSettled?: boolean;
  };
  createdAt: string;
}

/** Of the chores that are listed. */
export interface ServiceTaskSummary {
  total: number;
  /** Nobody has claimed them yet. */
  published: number;
  claimed: number;
  completed: number;
  /** Parts that wait for the teacher. */
  submittedSubtasks: number;
}

export interface ServiceTaskList {
  /** The newest first. */
  tasks: ClassServiceTask[];
  summary: ServiceTaskSummary;
}

/** What a class has done for itself so far, old chores included. */
export interface ServiceTaskStats {
  publishedTasks: number;
  claimedTasks: number;
  submittedSubtasks: number;
  approvedSubtasks: number;
}

const LONGEST_TITLE = 500;
const LONGEST_DESCRIPTION = 5000;

export const newServiceTask = z.object({
  title: trimmedText(LONGEST_TITLE),
  description: z.nullable(z.string().check(z.maxLength(LONGEST_DESCRIPTION))),
  dueAt: z.nullable(z.iso.datetime({ offset: true })),
});
export const subtaskVerdict = z.object({
  status: z.enum(['APPROVED', 'REJECTED']),
  expectedVersion: z.int().check(z.minimum(1)),
});

export type NewServiceTask = z.infer<typeof newServiceTask>;
export type SubtaskVerdict = z.infer<typeof subtaskVerdict>;

export interface SubtaskSettlement {
  /** A point was booked. */
  isSettled: boolean;
}
