/*
 * Carries follow-ups between the page and the service. Lists come through `readList`, changes go
 * through `write`, which answers with the changed follow-up. Every change to an existing one names
 * the version it was based on, so a caller should keep the version from the last answer for its
 * next change.
 */
import { DAILY_WORK } from '#core/request/daily-work.ts';
import { createDataClient } from '#core/request/data-client.ts';
import { writeHeaders } from '#core/request/write-headers.ts';
import type {
  FollowupEvent,
  FollowupStatus,
  FollowupStudentsChange,
  NewFollowup,
  StudentFollowup,
} from '../contract/followups.ts';

const request = createDataClient('学生事项跟进服务暂时不可用');

/**
 * Only the list itself is checked; the type of its rows is the caller's word. Anything but an
 * array is an error, so that a bad answer can't look like a class without follow-ups.
 */
async function readList<Row>(path: string, signal?: AbortSignal): Promise<Row[]> {
  const rows = await request(`${DAILY_WORK}${path}`, { signal });
  if (!Array.isArray(rows)) throw new Error('事项数据格式无效。');
  return rows;
}

/** Gives the follow-up as it is then. */
async function write(method: 'POST' | 'PATCH', path: string, body: object): Promise<StudentFollowup> {
  const headers = writeHeaders('followup');
  const answer = await request(`${DAILY_WORK}/followups${path}`, { method, headers, body: JSON.stringify(body) });
  return answer as StudentFollowup;
}

/**
 * Brings its own leading slash. An id such as 'a/b' becomes '/a%2Fb' and stays one segment of the
 * path.
 */
const pathOf = (followupId: string) => `/${encodeURIComponent(followupId)}`;

export function listClassFollowups(classId: string, status: FollowupStatus, signal?: AbortSignal) {
  return readList<StudentFollowup>(`/classes/${encodeURIComponent(classId)}/followups?status=${status}`, signal);
}

/** Newest first. */
export function listFollowupEvents(followupId: string, signal?: AbortSignal) {
  return readList<FollowupEvent>(`/followups${pathOf(followupId)}/events`, signal);
}

export const createFollowup = (draft: NewFollowup) => write('POST', '', draft);

/**
 * One shape for both moves, with null for what doesn't apply: the contract wants a summary for
 * DONE, and a reason and `dueDate` for IN_PROGRESS, where the date may be null.
 */
interface FollowupMove {
  expectedVersion: number;
  targetStatus: FollowupStatus;
  /** What was done; needed to complete it. */
  summary: string | null;
  reopenReason: string | null;
  dueDate: string | null;
}

export const transitionFollowup = (followupId: string, move: FollowupMove) =>
  write('POST', `${pathOf(followupId)}/transition`, move);

export const addFollowupNote = (followupId: string, expectedVersion: number, note: string) =>
  write('POST', `${pathOf(followupId)}/notes`, { expectedVersion, note });

export const updateFollowupStudents = (followupId: string, change: FollowupStudentsChange) =>
  write('PATCH', `${pathOf(followupId)}/students`, change);
