/*
 * Sends one usage event for each published version of a homework, remembering in a module-wide set
 * which ones it has counted.
 */
import { trackUsage } from '#core/telemetry/usage-events.ts';
import type { CheckinTask, TaskTransition } from '../contract/checkin.ts';
import { hasValidVersion } from './checkin-tasks.ts';

const MOST_REMEMBERED = 500;
const counted = new Set<string>();

/** Counts homework that is published, once for each time; true when it did. */
export function trackHomeworkPublished(task: CheckinTask, action: 'create' | TaskTransition): boolean {
  const isPublished = (action === 'create' || action === 'publish') && task.lifecycleStatus === 'PUBLISHED';
  if (!isPublished || task.taskType !== 'ASSIGNMENT' || !task.id || !hasValidVersion(task)) return false;
  const key = `${task.id}:${task.version}`;
  if (counted.has(key)) return false;
  counted.add(key);
  // A Set iterates in the order of insertion, so the first key is the oldest; adding a 501st drops
  // it and keeps 500.
  const [oldest] = counted;
  if (counted.size > MOST_REMEMBERED && oldest) counted.delete(oldest);
  trackUsage('homework_published');
  return true;
}
