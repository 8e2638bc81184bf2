import { isRecord } from '#core/is-record.ts';
import { type BehaviorStatsState, noBehaviorStats } from '../contract/behavior-stats.ts';
import { type Behavior, type BehaviorCountMap, behaviorCountMap } from '../model/behavior-counts.ts';

// What earlier versions counted in this browser. Nothing is written or deleted there any more.

const keyOf = (classId: string, ownerId: string) => `kelvo.behavior-stats.v1.${ownerId}.${classId}`;
const read = (key: string): unknown => JSON.parse(window.localStorage.getItem(key) ?? 'null');

const isBehavior = (entry: unknown): entry is Behavior =>
  isRecord(entry) && typeof entry.id === 'string' && typeof entry.name === 'string';
const behaviorsIn = (listed: unknown): Behavior[] => (Array.isArray(listed) ? listed.filter(isBehavior) : []);

function readOrNothing(key: string): unknown {
  try {
    return read(key);
  } catch {
    return null;
  }
}

/** The counts, and the class's own behaviors. What can't be read counts nothing. */
export function readStoredBehaviors(classId: string, ownerId = 'local'): { counts: BehaviorCountMap; own: Behavior[] } {
  const key = keyOf(classId, ownerId);
  return {
    counts: behaviorCountMap.parse(readOrNothing(key)),
    own: behaviorsIn(readOrNothing(`${key}.behaviors`)),
  };
}

/** All of it, to be kept by the service from now on; null when there is nothing. Throws when it can't be read. */
export function readStoredStats(classId: string, ownerId: string): BehaviorStatsState | null {
  const key = keyOf(classId, ownerId);
  const records = behaviorCountMap.parse(read(key));
  const revoked = behaviorCountMap.parse(read(`${key}.revoked`));
  const custom = behaviorsIn(read(`${key}.behaviors`)).map(({ id, name }) => ({ id, name }));
  const isEmpty = [records, revoked, custom].every((part) => Object.keys(part).length === 0);
  return isEmpty ? null : { ...noBehaviorStats, records, revoked, custom };
}
