/*
 * Reads and saves private student data in steps, where the later calls need a token from an
 * earlier one. Unlocking with a purpose and a confirmation yields a grant, whose token then
 * travels in a header; one kind of grant serves a single student's profile, another the seating
 * snapshot of a class. Sensitive details go by a separate access token, which is created,
 * confirmed and polled under its own paths. Summaries, grants, profiles and snapshots pass through
 * `readAnswer` with a contract schema and a message for a malformed answer.
 */
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { isRecord } from '#core/is-record.ts';
import { KelvoApiError } from '#core/request/errors.ts';
import { readAnswer } from '#core/request/read-answer.ts';
import {
  GRANT_TOKEN_PATTERN,
  type PROFILE_CONFIRMATION,
  type PrivateProfile,
  type PrivateProfileChange,
  type PrivateProfileSaveResult,
  type ProfileAccessLogEntry,
  type ProfileGrant,
  type ProfileSummary,
  privateProfile,
  privateProfileSaved,
  profileGrant,
  profileSummary,
  type SEATING_PROFILE_CONFIRMATION,
  type SeatingProfileGrant,
  type SeatingProfileSnapshot,
  seatingProfileGrant,
  seatingProfileSnapshot,
} from '../contract/private-profile.ts';
import { classPath, demandIdempotencyKey, ROSTER, rosterRequest, rosterWrite, studentPath } from './request.ts';

/** Nothing is sent with a token that cannot be one. */
function demandToken(grantToken: string, refusal: string): void {
  // The local refusal carries status 401, so a caller that checks for that status can treat it
  // like an answer from the service.
  if (!GRANT_TOKEN_PATTERN.test(grantToken)) throw new KelvoApiError({ message: refusal }, 401);
}

export async function getStudentProfileSummary(studentId: string, signal?: AbortSignal): Promise<ProfileSummary> {
  if (isGuestPreview()) {
    const { demoProfileSummary } = await import('#core/guest/demo-data.ts');
    const summary = demoProfileSummary(studentId);
    // A student without a demo summary is looked up at the service, even for guests.
    if (summary) return summary as ProfileSummary;
  }
  const answer = await rosterRequest(`${studentPath(studentId)}/profile/summary`, { signal });
  return readAnswer(profileSummary, answer, '学生私密画像摘要格式无效');
}

export async function unlockStudentProfile(
  studentId: string,
  body: { purpose: string; confirmation: typeof PROFILE_CONFIRMATION },
  signal?: AbortSignal,
): Promise<ProfileGrant> {
  const init = { method: 'POST', body: JSON.stringify(body), signal };
  // `rosterRequest` counts a POST as a write, so in guest preview this rejects with 403 before
  // anything is sent.
  const answer = await rosterRequest(`${studentPath(studentId)}/profile/unlock`, init);
  // The service has already answered the unlock here, so a failure concerns the shape of the
  // answer, not the unlock itself.
  return readAnswer(profileGrant, answer, '私密画像已解锁，但服务端返回的数据格式无效');
}

export async function getStudentPrivateProfile(
  studentId: string,
  grantToken: string,
  signal?: AbortSignal,
): Promise<PrivateProfile> {
  demandToken(grantToken, '私密画像授权无效，请重新确认');
  const headers = { 'X-Kelvo-Profile-Grant': grantToken };
  const answer = await rosterRequest(`${studentPath(studentId)}/profile`, { headers, signal });
  return readAnswer(privateProfile(studentId), answer, '私密画像数据格式无效');
}

/** The same key again for the same save tried again. */
export async function saveStudentPrivateProfile(
  studentId: string,
  grantToken: string,
  body: PrivateProfileChange,
  idempotencyKey: string,
  signal?: AbortSignal,
): Promise<PrivateProfileSaveResult> {
  demandToken(grantToken, '私密画像授权无效，请重新确认');
  // The key needs 8 to 128 letters, digits or the signs `_ . : -`; `save-1`, with 6 characters, is
  // refused before the request.
  demandIdempotencyKey(idempotencyKey, '画像保存幂等标识无效');
  // `rosterWrite` makes a random key only when this header is absent, so the caller's key is kept
  // and a retry can carry the same one.
  const headers = { 'X-Kelvo-Profile-Grant': grantToken, 'Idempotency-Key': idempotencyKey };
  const answer = await rosterWrite('PATCH', `${studentPath(studentId)}/profile`, body, headers, signal);
  // A malformed answer rejects although the save may stand, so a caller must not take this error
  // as proof that nothing changed.
  return readAnswer(privateProfileSaved(studentId), answer, '私密画像已保存，但服务端返回的数据格式无效');
}

// Sensitive details, confirmed on a second device

export async function createProfileAccessRequest(studentId: string): Promise<{ token: string }> {
  const answer = await rosterRequest(`${studentPath(studentId)}/profile-access/unlock`, { method: 'POST' });
  // Checked by hand, without a schema: the later calls need only the token, and other fields of
  // the answer pass through as they came.
  if (!isRecord(answer) || typeof answer.token !== 'string') throw new Error('未能创建档案访问授权');
  return answer as { token: string };
}

const accessPath = (token: string) => `${ROSTER}/students/profile-access/${encodeURIComponent(token)}`;

/** `CONFIRMED`, `EXPIRED`, or anything else while it waits. */
export async function getProfileAccessStatus(token: string, signal?: AbortSignal): Promise<{ status: string }> {
  // Asks once. Waiting for a confirmation takes repeated calls by the caller, who can end one
  // through `signal`.
  return (await rosterRequest(`${accessPath(token)}/status`, { signal })) as { status: string };
}

export function confirmProfileAccess(token: string): Promise<unknown> {
  // The token in the path says what is confirmed, so the request has no body. As a POST, it is
  // refused for guests.
  return rosterRequest(`${accessPath(token)}/confirm`, { method: 'POST' });
}

export function getStudentPrivateDetail(studentId: string, token: string): Promise<unknown> {
  // The token goes in the query here, not in the grant header. The answer stays `unknown`, so the
  // caller has to narrow it before use.
  return rosterRequest(`${studentPath(studentId)}/private-detail?token=${encodeURIComponent(token)}`);
}

export const getClassProfileAccessLog = (classId: string) =>
  rosterRequest(`${classPath(classId)}/profile-access-log`) as Promise<ProfileAccessLogEntry[]>;

// What seating needs to know of a whole class

export async function unlockSeatingProfile(
  classId: string,
  body: { purpose: string; confirmation: typeof SEATING_PROFILE_CONFIRMATION },
  signal?: AbortSignal,
): Promise<SeatingProfileGrant> {
  const init = { method: 'POST', body: JSON.stringify(body), signal };
  const answer = await rosterRequest(`${classPath(classId)}/seating-profile/unlock`, init);
  return readAnswer(seatingProfileGrant, answer, '排座画像已授权，但服务端返回的数据格式无效');
}

export async function getSeatingProfileSnapshot(
  classId: string,
  grantToken: string,
  signal?: AbortSignal,
): Promise<SeatingProfileSnapshot> {
  demandToken(grantToken, '排座画像授权无效，请重新确认');
  // The class grant has a header name of its own, though its token must match the same pattern as
  // a student's grant.
  const headers = { 'X-Kelvo-Seating-Profile-Grant': grantToken };
  const answer = await rosterRequest(`${classPath(classId)}/seating-profile/snapshot`, { headers, signal });
  return readAnswer(seatingProfileSnapshot, answer, '排座画像快照格式无效');
}
