import { hasStatus } from '#core/request/errors.ts';

/** The teacher may not read this, or no longer: what is kept of it offline has to be closed. */
export const isRefused = (error: unknown): boolean => hasStatus(error, 401, 403);
