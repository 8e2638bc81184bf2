/*
 * Works out a task's figures from two counts: 35 done of 40 leave 5 open and a rate of 88.
 */
import type { TaskStats } from '../contract/checkin.ts';

export function taskStats(studentCount: number, done: number): TaskStats {
  const submittedCount = Math.min(Math.max(done, 0), studentCount);
  return {
    studentCount,
    submittedCount,
    notSubmittedCount: studentCount - submittedCount,
    completionRate: studentCount === 0 ? 0 : Math.round((submittedCount * 100) / studentCount),
  };
}
