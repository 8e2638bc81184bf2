import { KelvoApiError } from '#core/request/errors.ts';

/** Somebody else has saved it since it was read. */
export const isStale = (error: unknown): boolean => error instanceof KelvoApiError && error.code === 'VERSION_CONFLICT';

/** The teacher may not read this, or no longer: what is kept of it offline has to be closed. */
export const isRefused = (error: unknown): boolean =>
  error instanceof KelvoApiError && (error.status === 401 || error.status === 403);
