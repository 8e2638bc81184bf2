import { randomUuidV4 } from '#core/random-uuid.ts';

/**
 * Keeps one key for one write: tried again with the same body it is the same write, and the service does it
 * once. A changed body, or `forget` after success, gives a new key. Make one keeper for each form or button.
 */
export function createIdempotencyKeeper(prefix = '') {
  let kept: { body: string; key: string } | null = null;
  return {
    keyFor(body: string): string {
      if (kept?.body !== body) kept = { body, key: `${prefix}${randomUuidV4()}` };
      return kept.key;
    },
    forget(): void {
      kept = null;
    },
  };
}
