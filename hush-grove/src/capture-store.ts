const DATABASE = 'kelvo-hush-grove-local-v1';
const STORE = 'threshold-captures';
const BY_TIME = 'capturedAt';
const KEPT_MS = 24 * 60 * 60 * 1000;
const READ_FAILED = '本机照片存储失败';

export interface ThresholdCapture {
  id: string;
  capturedAt: number;
  blob: Blob;
}

/** Stores a photo, drops expired ones and gives the number kept. */
export function saveThresholdCapture(blob: Blob, capturedAt = Date.now()): Promise<number> {
  const capture: ThresholdCapture = { id: `capture-${capturedAt}`, capturedAt, blob };
  return withDatabase(async (database) => {
    await run(database, 'readwrite', '本机照片保存失败', (store) => store.put(capture));
    const kept = await dropExpired(database);
    return run(database, 'readonly', READ_FAILED, (store) => store.index(BY_TIME).count(kept));
  });
}

/** The photos of the last 24 hours, newest first. */
export function listThresholdCaptures(): Promise<ThresholdCapture[]> {
  return withDatabase(async (database) => {
    const kept = await dropExpired(database);
    const captures = await run<ThresholdCapture[]>(database, 'readonly', READ_FAILED, (store) =>
      store.index(BY_TIME).getAll(kept),
    );
    return captures.reverse();
  });
}

export async function pruneThresholdCaptures(): Promise<void> {
  await withDatabase(dropExpired);
}

export async function deleteThresholdCapture(id: string): Promise<void> {
  await withDatabase((database) => run(database, 'readwrite', '本机照片删除失败', (store) => store.delete(id)));
}

export async function clearThresholdCaptures(): Promise<void> {
  await withDatabase((database) => run(database, 'readwrite', '本机照片清理失败', (store) => store.clear()));
}

async function withDatabase<Result>(work: (database: IDBDatabase) => Promise<Result>): Promise<Result> {
  const database = await open();
  try {
    return await work(database);
  } finally {
    database.close();
  }
}

function open(): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const unavailable = new Error('本机照片存储不可用');
    if (!globalThis.indexedDB) {
      reject(unavailable);
      return;
    }
    const request = indexedDB.open(DATABASE, 1);
    request.onupgradeneeded = () => {
      if (request.result.objectStoreNames.contains(STORE)) return;
      request.result.createObjectStore(STORE, { keyPath: 'id' }).createIndex(BY_TIME, BY_TIME);
    };
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error ?? unavailable);
  });
}

/** Waits for the whole transaction: a request may succeed and its write still be lost. */
function run<Result>(
  database: IDBDatabase,
  mode: IDBTransactionMode,
  failure: string,
  work: (store: IDBObjectStore) => IDBRequest<Result>,
): Promise<Result> {
  return new Promise((resolve, reject) => {
    const transaction = database.transaction(STORE, mode);
    const request = work(transaction.objectStore(STORE));
    transaction.oncomplete = () => resolve(request.result);
    transaction.onabort = () => reject(transaction.error ?? new Error(failure));
  });
}

/** Gives the range of times that are still kept. */
async function dropExpired(database: IDBDatabase): Promise<IDBKeyRange> {
  const cutoff = Date.now() - KEPT_MS;
  await run(database, 'readwrite', '本机照片清理失败', (store) => {
    const expired = store.index(BY_TIME).openCursor(IDBKeyRange.upperBound(cutoff, true));
    expired.onsuccess = () => {
      expired.result?.delete();
      expired.result?.continue();
    };
    return expired;
  });
  return IDBKeyRange.lowerBound(cutoff);
}
