/*
 * Asks for a grant to see scores, then lets its token be confirmed and its state be followed.
 * `unlockGradeAccess` comes first, since the other two calls need its token in their path.
 */
import * as z from 'zod/mini';
import { readAnswer } from '#core/request/read-answer.ts';
import { gradesRequest, segment } from './request.ts';

export { setGradeAccessToken } from './request.ts';

const grant = z.object({ token: z.string() });
type GradeAccessGrant = z.infer<typeof grant>;

/** `CONFIRMED`, `EXPIRED`, `REVOKED`; anything else means that it still waits. */
interface GradeAccessState {
  status: string;
}

export async function unlockGradeAccess(): Promise<GradeAccessGrant> {
  return readAnswer(grant, await gradesRequest('/access/unlock', { method: 'POST' }), '未能创建成绩访问授权');
}

/**
 * The answer is cast and not checked, unlike the grant above, so callers must be ready for a
 * status they don't know.
 */
export const getGradeAccessStatus = (token: string, signal?: AbortSignal) =>
  gradesRequest(`/access/${segment(token)}/status`, { signal }) as Promise<GradeAccessState>;

export const confirmGradeAccess = (token: string) =>
  gradesRequest(`/access/${segment(token)}/confirm`, { method: 'POST' }) as Promise<GradeAccessState>;
