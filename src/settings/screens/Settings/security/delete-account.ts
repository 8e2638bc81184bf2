/*
 * Asks the service to delete the account and then clears what the browser and the desktop app hold
 * of its owner. The request carries the challenge and token of an earlier reauthentication. When
 * the answer doesn't settle the matter, a second request finds out whether the session still
 * exists.
 */
import type { ReauthChallenge } from '#core/account/reauthentication.ts';
import { signOutDesktop } from '#core/desktop/desktop.ts';
import { isRecord } from '#core/is-record.ts';
import { parseErrorEnvelope } from '#core/request/errors.ts';
import { clearSelectedContext } from '#core/request/request-context.ts';
import { rawFetch, readJson } from '#core/request/transport.ts';

export const CONFIRMATION = '删除账号';
const FAILED = '账号资料暂时无法删除';

/** Ends the account at the service. Resolves also when the answer was lost but the account is gone. */
export async function requestAccountDeletion({ challengeId, verificationToken }: ReauthChallenge): Promise<void> {
  const body = JSON.stringify({ confirmation: CONFIRMATION, challengeId, verificationToken });
  try {
    const response = await rawFetch('/api/me/deletion', {
      method: 'POST',
      credentials: 'include',
      cache: 'no-store',
      headers: { Accept: 'application/json', 'Content-Type': 'application/json' },
      body,
    });
    const answer = await readJson(response);
    if (response.ok && isRecord(answer) && answer.ok === true && answer.data) return;
    // Below 500 the service has decided, so its message is final. It is thrown inside the try, and
    // its class lets the catch tell it from a lost connection. A 5xx falls through to the session
    // check.
    if (response.status < 500) throw new Refusal(parseErrorEnvelope(response, answer, FAILED).message);
  } catch (error) {
    if (error instanceof Refusal) throw error;
  }
  if (!(await isSignedOut())) throw new Error(FAILED);
}

class Refusal extends Error {}

async function isSignedOut(): Promise<boolean> {
  const answer = await rawFetch('/api/me', { credentials: 'include', cache: 'no-store' }).catch(() => null);
  // A failed request gives null and so counts as still signed in; only a 401 is taken as proof
  // that the account is gone.
  return answer?.status === 401;
}

/** Nothing of hers stays in this browser or the desktop app: classrooms share computers. */
export async function forgetOwner(ownerIds: readonly string[]): Promise<void> {
  await signOutDesktop();
  clearSelectedContext();
  for (const storage of [localStorage, sessionStorage]) {
    for (const name of Object.keys(storage)) {
      // Names are cut at dots and colons: "kelvo:draft.42" gives the area "kelvo" and the parts
      // "draft" and "42", and is removed when "42" is among the ids. The id must be a whole part,
      // so "kelvo:draft.421" stays.
      const [area, ...parts] = name.split(/[.:]/);
      if (area === 'kelvo' && parts.some((part) => ownerIds.includes(part))) storage.removeItem(name);
    }
  }
}
