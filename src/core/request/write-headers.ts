import { randomUuidV4 } from '#core/random-uuid.ts';

/** Each call is a write of its own. `version` is that of the record which it means to replace. */
export const writeHeaders = (purpose = '', version?: number | string): Record<string, string> => ({
  'Idempotency-Key': purpose ? `${purpose}-${randomUuidV4()}` : randomUuidV4(),
  ...(version !== undefined && { 'If-Match': `"${version}"` }),
});
