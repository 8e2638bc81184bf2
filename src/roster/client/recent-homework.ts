import { listTaskSubmissions } from '#grades/client/checkin-tasks.ts';
import { listClassCheckinTasks } from '#grades/client/class-tasks.ts';
import type { AssignmentState, CheckinTask, TaskSubmission } from '#grades/contract/checkin.ts';
import { RECENT_HOMEWORK } from '#grades/contract/task-lists.ts';

/** How one student stands with one of the class's recent homeworks. */
export interface HomeworkDotEntry {
  task: CheckinTask;
  status: AssignmentState;
  version: number;
  /** The teacher's note; a change of the status leaves it. */
  remark: string | null;
}

export interface RecentHomework {
  /** At most five, newest first. */
  tasks: readonly CheckinTask[];
  byStudentId: ReadonlyMap<string, readonly HomeworkDotEntry[]>;
}

export async function readRecentHomework(classId: string, signal?: AbortSignal): Promise<RecentHomework> {
  const tasks = await listClassCheckinTasks(classId, signal, RECENT_HOMEWORK);
  const answers = await Promise.all(tasks.map(({ id }) => listTaskSubmissions(id, signal)));
  const byStudentId = new Map<string, HomeworkDotEntry[]>();
  for (const { task, submissions } of answers) {
    for (const submission of submissions) {
      const entries = byStudentId.get(submission.studentId) ?? [];
      byStudentId.set(submission.studentId, [...entries, toEntry(task, submission)]);
    }
  }
  return { tasks, byStudentId };
}

/** One student's entry as it stands now; undefined when the task is not theirs. */
export async function readHomeworkEntry(taskId: string, studentId: string): Promise<HomeworkDotEntry | undefined> {
  const { task, submissions } = await listTaskSubmissions(taskId);
  const submission = submissions.find((candidate) => candidate.studentId === studentId);
  return submission && toEntry(task, submission);
}

const toEntry = (
  task: CheckinTask,
  { assignmentStatus = 'UNRECORDED', assignmentVersion, remark }: TaskSubmission,
): HomeworkDotEntry => ({ task, status: assignmentStatus, version: assignmentVersion, remark });

/** The same homework with one entry changed. */
export function withEntry(
  { tasks, byStudentId }: RecentHomework,
  studentId: string,
  taskId: string,
  change: (entry: HomeworkDotEntry) => HomeworkDotEntry,
): RecentHomework {
  const entries = byStudentId.get(studentId) ?? [];
  const changed = entries.map((entry) => (entry.task.id === taskId ? change(entry) : entry));
  return { tasks, byStudentId: new Map(byStudentId).set(studentId, changed) };
}
