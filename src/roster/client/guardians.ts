/*
 * Lists a student's guardian links and invites, creates invites, and revokes both over HTTP. The
 * changes share `write`, which adds the write headers and serializes the body, while the lists go
 * straight to a data client. A guest's change is refused with a request to log in, a guest's link
 * list is empty, and invites come from the demo data where it has some.
 */
import { DEMO_READ_ONLY_MESSAGE, isGuestPreview, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { DAILY_WORK } from '#core/request/daily-work.ts';
import { createDataClient } from '#core/request/data-client.ts';
import { writeHeaders } from '#core/request/write-headers.ts';
import type { GuardianInvite, GuardianLink, NewGuardianInvite } from '../contract/guardians.ts';

const UNAVAILABLE = '家长邀请码服务暂时不可用';
const request = createDataClient(UNAVAILABLE);

async function write(path: string, body: unknown): Promise<unknown> {
  // Checked before anything is built, so a guest's write rejects without a request being sent.
  if (isGuestPreview()) {
    requestGuestLogin();
    throw new Error(DEMO_READ_ONLY_MESSAGE);
  }
  const headers = writeHeaders();
  return request(`${DAILY_WORK}${path}`, { method: 'POST', headers, body: JSON.stringify(body) });
}

const studentPath = (studentId: string) => `${DAILY_WORK}/students/${encodeURIComponent(studentId)}`;

/** `report` is told of a failure in place of the usual message. */
export async function listGuardianLinks(
  studentId: string,
  includeRevoked = true,
  signal?: AbortSignal,
  report?: (error: unknown) => void,
): Promise<GuardianLink[]> {
  if (isGuestPreview()) return [];
  const path = `${studentPath(studentId)}/guardian-links?includeRevoked=${includeRevoked}`;
  // `report` is fixed when a client is made, so the shared `request`, made without one, can't
  // serve here.
  return (await createDataClient(UNAVAILABLE, report)(path, { signal })) as GuardianLink[];
}

export async function listGuardianInvites(
  studentId: string,
  includeClosed = true,
  signal?: AbortSignal,
): Promise<GuardianInvite[]> {
  if (isGuestPreview()) {
    const { demoGuardianInvites } = await import('#core/guest/demo-data.ts');
    const invites = demoGuardianInvites(studentId);
    // Without demo invites for this student, the read goes on to the service.
    if (invites) return invites as GuardianInvite[];
  }
  const path = `${studentPath(studentId)}/guardian-invites?includeClosed=${includeClosed}`;
  return (await request(path, { signal })) as GuardianInvite[];
}

/** The answer holds the code in clear text, this once. */
export async function createGuardianInvite(invite: NewGuardianInvite): Promise<GuardianInvite> {
  return (await write('/guardian-invites', invite)) as GuardianInvite;
}

export function revokeGuardianInvite(inviteId: string, expectedVersion: number, reason: string) {
  // Encoded, so an id such as `a/b` stays one path segment, `a%2Fb`.
  return write(`/guardian-invites/${encodeURIComponent(inviteId)}/revoke`, { expectedVersion, reason });
}

export function revokeGuardianLink(linkId: string, expectedVersion: number, reason: string) {
  return write(`/student-guardian-links/${encodeURIComponent(linkId)}/revoke`, { expectedVersion, reason });
}
