import { KelvoApiError } from '#core/request/errors.ts';

/** The teacher may not read this, or no longer: what is kept of it offline has to be closed. */
export const isRefused = (error: unknown): boolean =>
  error instanceof KelvoApiError && (error.status === 401 || error.status === 403);
