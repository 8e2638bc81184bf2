import { newUploadIdempotencyKey } from './circle-resources.ts';

const PREFIX = 'kelvo-circle-resource-upload:';

/** Names a file on its way to a resource, as far as a browser can tell one file from another. */
export const uploadIdentity = (circleId: string, resourceId: string, { name, size, lastModified }: File): string =>
  [circleId, resourceId, name, size, lastModified].join(':');

/**
 * One key for each upload until it has arrived: chosen again after a failure or a reload, the file is the same upload.
 */
export function createUploadKeys() {
  const keys = new Map<string, string>();
  return {
    keyFor(identity: string): string {
      const known = keys.get(identity);
      if (known) return known;
      const key = readStored(identity) ?? newUploadIdempotencyKey();
      keys.set(identity, key);
      try {
        sessionStorage.setItem(PREFIX + identity, key);
      } catch {
        // Then it lasts until the next reload.
      }
      return key;
    },
    forget(identity: string): void {
      keys.delete(identity);
      try {
        sessionStorage.removeItem(PREFIX + identity);
      } catch {
        // It was never stored.
      }
    },
  };
}

function readStored(identity: string): string | null {
  try {
    return sessionStorage.getItem(PREFIX + identity);
  } catch {
    return null;
  }
}
