import { isRecord } from '#core/is-record.ts';
import { type Behavior, type BehaviorCountMap, behaviorCountMap } from '../model/behavior-counts.ts';

function readStored(key: string): unknown {
  try {
    return JSON.parse(window.localStorage.getItem(key) ?? 'null');
  } catch {
    return null;
  }
}

/** What earlier versions counted in this browser, with the class's own behaviors. Nothing is written there any more. */
export function readStoredBehaviors(classId: string, ownerId = 'local'): { counts: BehaviorCountMap; own: Behavior[] } {
  const key = `kelvo.behavior-stats.v1.${ownerId}.${classId}`;
  const listed = readStored(`${key}.behaviors`);
  return {
    counts: behaviorCountMap.parse(readStored(key)),
    own: Array.isArray(listed) ? listed.filter(isBehavior) : [],
  };
}

const isBehavior = (entry: unknown): entry is Behavior =>
  isRecord(entry) && typeof entry.id === 'string' && typeof entry.name === 'string';
