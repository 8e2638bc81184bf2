import { type CadreStore, createDefaultCadreStore, validateCadreStore } from './cadre-store.ts';
import { parseCadreStore } from './parse-cadre-store.ts';

/** One chart for each class and browser, whoever is signed in. */
export const cadreStoreKey = (classId: string, formatVersion: 2 | 3 = 3): string =>
  `kelvo.class-cadres.v${formatVersion}:${encodeURIComponent(classId)}`;

export function loadCadreStore(storage: Pick<Storage, 'getItem'>, classId: string, className: string): CadreStore {
  const stored = storage.getItem(cadreStoreKey(classId));
  if (stored !== null) return parseCadreStore(stored, className);
  const legacy = storage.getItem(cadreStoreKey(classId, 2));
  return legacy === null ? createDefaultCadreStore(className) : parseCadreStore(legacy, className, true);
}

export function saveCadreStore(storage: Pick<Storage, 'setItem'>, classId: string, store: CadreStore): void {
  if (!classId) throw new Error('请先选择班级');
  validateCadreStore(store);
  const text = JSON.stringify(store);
  try {
    storage.setItem(cadreStoreKey(classId), text);
  } catch {
    throw new Error('浏览器的存储空间已满或已关闭，未能保存');
  }
}
