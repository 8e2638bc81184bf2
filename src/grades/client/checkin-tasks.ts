/*
 * Reads and writes check-in tasks, their submissions, the notes on students and the access of
 * other teachers. Reads check the parts of an answer that later code relies on and then cast it to
 * its contract type. Writes go through `write`, which sends the version the caller last saw, and
 * most of them hand back the record with its new version through `requireVersionedResult`. A
 * caller must keep that version for its next write, since the old one names a state that has been
 * replaced.
 */
import * as z from 'zod/mini';
import { readAnswer } from '#core/request/read-answer.ts';
import { writeHeaders } from '#core/request/write-headers.ts';
import type {
  AssignmentState,
  AssignmentStateResult,
  CheckinClass,
  CheckinCollaborator,
  CheckinTask,
  CheckinTaskInput,
  ClassTaskList,
  ReviewTarget,
  SubmissionPayload,
  TaskAccess,
  TaskSubmission,
  TaskTransition,
} from '../contract/checkin.ts';
import { CHECKIN, OF_TERM, taskListPath } from '../contract/task-lists.ts';
import { readList, checkinRequest as request, UNAVAILABLE } from './class-tasks.ts';

// What is read stays as the service sent it. Only versions are tested: whoever writes sends one back.

const segment = encodeURIComponent;
/**
 * Ids are escaped, so that a slash or a question mark in one can't change which path is called.
 */
const taskPath = (taskId: string) => `${CHECKIN}/tasks/${segment(taskId)}`;
const submissionPath = (taskId: string, studentId: string) => `${taskPath(taskId)}/submissions/${segment(studentId)}`;

/**
 * Whole numbers from `least` upwards: 1.5 and -1 fail with any `least` used here, while 0 passes
 * for submissions and fails for tasks.
 */
const version = (least: number) => z.int().check(z.minimum(least));
const versioned = z.looseObject({ version: version(1) });

export const hasValidVersion = (value: unknown): boolean => versioned.safeParse(value).success;

/**
 * Tests only the version and returns the answer itself. `Result` is the caller's word: no other
 * field is looked at, so a missing one shows up only where it is used. `refusal` is the message of
 * the error thrown.
 */
export function requireVersionedResult<Result>(answer: unknown, refusal: string, least = 1): Result {
  readAnswer(z.looseObject({ version: version(least) }), answer, refusal);
  return answer as Result;
}

/**
 * Every call is a write of its own. `expected` is the version that it means to replace. Writes are also sent when the
 * page is closed meanwhile (`keepalive`): browsers allow 64 kB of those at a time, and a press takes a hundred bytes.
 */
function write(path: string, body: unknown, expected?: number | string, method = 'POST'): Promise<unknown> {
  // The version becomes a quoted `If-Match`, so 7 is sent as "7", and each call gets a new
  // idempotency key. Calling again after a failure is therefore a new write, not a repeat of the
  // old one.
  const headers = writeHeaders('', expected);
  return request(path, { method, headers, body: JSON.stringify(body), keepalive: true });
}

/** The classes whose tasks the user may see. */
export const listCheckinContextClasses = (signal?: AbortSignal) =>
  readList<CheckinClass>(`${CHECKIN}/context`, 'classes', signal);

/**
 * `items` must be a list, or the answer is refused; its entries are not looked into. A missing or
 * odd `hasEarlier` counts as false and doesn't cost the user the list.
 */
const taskList = z.looseObject({ items: z.array(z.unknown()), hasEarlier: z.catch(z.boolean(), false) });

export async function listTermTasks(classId: string, signal?: AbortSignal): Promise<ClassTaskList> {
  const answer = await request(taskListPath(encodeURIComponent(classId), OF_TERM), { signal });
  return readAnswer(taskList, answer, UNAVAILABLE) as ClassTaskList;
}

/**
 * One bad version among the submissions refuses the whole answer. A submission may stand at 0 in
 * both of its versions, but the task must be at 1 or more.
 */
const taskSubmissions = z.looseObject({
  task: versioned,
  submissions: z.array(z.looseObject({ version: version(0), assignmentVersion: version(0) })),
});

export async function listTaskSubmissions(taskId: string, signal?: AbortSignal) {
  const answer = await request(`${taskPath(taskId)}/submissions`, { signal });
  const submissions: unknown = readAnswer(taskSubmissions, answer, '任务提交数据无效，请刷新后重试');
  return submissions as { task: CheckinTask; submissions: TaskSubmission[] };
}

/**
 * The one write without an expected version, as there is nothing yet that it could replace.
 */
export async function createCheckinTask(input: CheckinTaskInput) {
  const created = await write(`${CHECKIN}/tasks`, input);
  return requireVersionedResult<CheckinTask>(created, '任务保存结果无效，请刷新后确认');
}

/**
 * What the service answers is dropped; only a failed request tells the caller that the task is
 * still there.
 */
export async function deleteCheckinTask(taskId: string, expectedVersion: number): Promise<void> {
  await write(`${taskPath(taskId)}/delete`, {}, expectedVersion);
}

export async function changeCheckinTaskStatus(taskId: string, transition: TaskTransition, expectedVersion: number) {
  // The transition is itself the last part of the path, so its values must match the service's
  // routes.
  const changed = await write(`${taskPath(taskId)}/${transition}`, {}, expectedVersion);
  return requireVersionedResult<CheckinTask>(changed, '任务状态更新结果无效，请刷新后重试');
}

export async function recordCheckinSubmission(
  taskId: string,
  studentId: string,
  expectedVersion: number,
  payload: SubmissionPayload,
) {
  // `expectedVersion` may be 0, as a submission can be read with that version, but the one that
  // comes back must be at least 1.
  const recorded = await write(submissionPath(taskId, studentId), { payload }, expectedVersion);
  return requireVersionedResult<TaskSubmission>(recorded, '作业提交结果无效，请刷新后重试');
}

export async function voidCheckinSubmission(
  taskId: string,
  studentId: string,
  expectedVersion: number,
  reason: string,
) {
  const voided = await write(`${submissionPath(taskId, studentId)}/void`, { reason }, expectedVersion);
  return requireVersionedResult<TaskSubmission>(voided, '作业更正结果无效，请刷新后重试');
}

export async function reviewSubmission(
  taskId: string,
  studentId: string,
  expectedVersion: number,
  targetStatus: ReviewTarget,
  feedback: string | null,
) {
  const body = { targetStatus, feedback };
  const reviewed = await write(`${submissionPath(taskId, studentId)}/review`, body, expectedVersion);
  return requireVersionedResult<TaskSubmission>(reviewed, '作业批改结果无效，请刷新后重试');
}

/**
 * Shared by the two functions below, which write to the same address. What sets them apart is
 * `targetStatus`: with it the student's state changes, without it only the remark does.
 */
async function note<Result>(taskId: string, studentId: string, expectedVersion: number, body: object) {
  const saved = await write(`${taskPath(taskId)}/assignment-states/${segment(studentId)}`, body, expectedVersion);
  return requireVersionedResult<Result>(saved, '作业状态保存结果无效，请刷新后重试');
}

/** An empty remark takes the one on record away. */
export const setAssignmentState = (
  taskId: string,
  studentId: string,
  expectedVersion: number,
  targetStatus: AssignmentState,
  remark?: string | null,
) => note<AssignmentStateResult>(taskId, studentId, expectedVersion, { targetStatus, remark: remark?.trim() || null });

/** A note is no mark: the student stands as before, and the answer says how, where anything is recorded. */
export const saveStudentNote = (taskId: string, studentId: string, expectedVersion: number, remark: string) =>
  note<Omit<AssignmentStateResult, 'status'> & { status?: AssignmentState }>(taskId, studentId, expectedVersion, {
    remark: remark.trim() || null,
  });

const collaboratorsPath = (classId: string) => `${CHECKIN}/classes/${segment(classId)}/collaborators`;

/** The other teachers of a class. */
export const listCheckinCollaborators = (classId: string, signal?: AbortSignal) =>
  readList<CheckinCollaborator>(collaboratorsPath(classId), 'items', signal);

export async function setCheckinCollaboratorAccess(
  classId: string,
  { userId, authorizationId, authorizationVersion }: CheckinCollaborator,
  access: TaskAccess,
): Promise<void> {
  // A grant is named by its id and version together, such as `g:3`. A colleague without one gets
  // `none:0`, which says that no grant is expected to exist yet.
  const grant = authorizationId ? `${authorizationId}:${authorizationVersion}` : 'none:0';
  await write(`${collaboratorsPath(classId)}/${segment(userId)}`, { access }, grant, 'PUT');
}
