import { isRecord } from '#core/is-record.ts';
import { currentDataMode } from '#core/request/transport.ts';

/** The code of an invitation link waits in the browser until its visitor has signed in. */
const CODE_KEY = 'kelvo.invite.referralCode';

function normalizeCode(text: string | null): string | null {
  const code = (text ?? '').trim().toUpperCase();
  return /^[A-Z0-9]{6,16}$/.test(code) ? code : null;
}

/** Keeps the code that the page's address carries, and returns it. */
export function captureReferralCode(search: string = location.search): string | null {
  const query = new URLSearchParams(search);
  const code = normalizeCode(query.get('ref') || query.get('referralCode'));
  if (!code) return null;
  try {
    localStorage.setItem(CODE_KEY, code);
    return code;
  } catch {
    return null;
  }
}

function readStoredCode(): string | null {
  try {
    return normalizeCode(localStorage.getItem(CODE_KEY));
  } catch {
    return null;
  }
}

function forgetCode(): void {
  try {
    localStorage.removeItem(CODE_KEY);
  } catch {
    // It is tried, and refused, again at the next sign-in.
  }
}

/** Binds a new teacher to whoever invited them. Runs once the workbench is ready; never fails. */
export async function claimStoredReferral(): Promise<void> {
  const code = readStoredCode();
  if (!code || currentDataMode() !== 'LIVE') return;
  try {
    const { claimInviteCode, markInviteBound } = await import('./referrals.ts');
    const { claimed } = await claimInviteCode(code, { inBackground: true });
    if (claimed) await markInviteBound({ inBackground: true }).catch(() => {});
    forgetCode();
  } catch (error) {
    if (isRefusal(error)) forgetCode();
  }
}

/** Whether the service has refused the code. A lost connection or a failing service decides nothing. */
function isRefusal(error: unknown): boolean {
  return isRecord(error) && typeof error.status === 'number' && error.status >= 400 && error.status <= 499;
}
