import { isSameValue, mergeChanges } from '#core/merge-changes.ts';
import { type CadreStore, createDefaultCadreStore, validateCadreStore } from './cadre-store.ts';
import { parseCadreStore } from './parse-cadre-store.ts';

/** One chart for each class and browser, whoever is signed in. */
export const cadreStoreKey = (classId: string, formatVersion: 2 | 3 = 3): string =>
  `kelvo.class-cadres.v${formatVersion}:${encodeURIComponent(classId)}`;

/** The chart that the service had when something was changed here that it has not taken yet. */
const sharedKey = (classId: string) => `kelvo.class-cadres.shared:${encodeURIComponent(classId)}`;

export function loadCadreStore(storage: Pick<Storage, 'getItem'>, classId: string, className: string): CadreStore {
  return findCadreStore(storage, classId, className) ?? createDefaultCadreStore(className);
}

/** null: this browser has never held a chart of the class. */
function findCadreStore(storage: Pick<Storage, 'getItem'>, classId: string, className: string): CadreStore | null {
  const stored = storage.getItem(cadreStoreKey(classId));
  if (stored !== null) return parseCadreStore(stored, className);
  const legacy = storage.getItem(cadreStoreKey(classId, 2));
  return legacy === null ? null : parseCadreStore(legacy, className, true);
}

/** What the service had when this browser last agreed with it; null when it has no chart of the class. */
export function loadSharedStore(
  storage: Pick<Storage, 'getItem'>,
  classId: string,
  className: string,
): CadreStore | null {
  const shared = storage.getItem(sharedKey(classId));
  return shared === null ? findCadreStore(storage, classId, className) : parseCadreStore(shared, className);
}

/** Kept only while the copy in this browser has more than `shared`. */
export function noteSharedStore(
  storage: Pick<Storage, 'setItem' | 'removeItem'>,
  classId: string,
  shared: CadreStore | null,
) {
  if (shared) write(storage, sharedKey(classId), shared);
  else storage.removeItem(sharedKey(classId));
}

function write(storage: Pick<Storage, 'setItem'>, key: string, store: CadreStore) {
  try {
    storage.setItem(key, JSON.stringify(store));
  } catch {
    throw new Error('浏览器的存储空间已满或已关闭，未能保存');
  }
}

/**
 * The chart of the service with what was changed here since `shared`. null when somebody else has changed the same, so
 * that one of the two has to give way.
 */
export function withLocalChanges(shared: CadreStore, local: CadreStore, stored: CadreStore): CadreStore | null {
  const merged = mergeChanges(shared, local, stored);
  if (!isSameValue(merged, mergeChanges(shared, stored, local))) return null;
  try {
    validateCadreStore(merged);
    return merged;
  } catch {
    return null;
  }
}

export function saveCadreStore(storage: Pick<Storage, 'setItem'>, classId: string, store: CadreStore): void {
  if (!classId) throw new Error('请先选择班级');
  validateCadreStore(store);
  write(storage, cadreStoreKey(classId), store);
}
