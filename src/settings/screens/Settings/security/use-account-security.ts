/*
 * Holds the account's security status and its list of login sessions for the settings page. Both
 * are read on mount, and the status again whenever the page becomes visible. Callers can replace
 * either with a newer value through the setters, or read both again with reload. In a demo build
 * nothing is requested and a sample status stands in.
 */
import { useCallback, useEffect, useState } from 'react';
import {
  type AccountSecurityStatus,
  getAccountSecurity,
  type LoginSession,
  listLoginSessions,
} from '#core/account/account-security.ts';
import { isAbortError, messageOf } from '#core/request/errors.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { useSession } from '#core/session/session.ts';

/** What a demo build shows. */
const sample = (email: string | undefined): AccountSecurityStatus => ({
  email: email || 'teacher@example.invalid',
  emailVerified: true,
  emailIsInternal: false,
  phone: '138****0001',
  phoneBound: true,
  passwordConfigured: true,
  localEmailVerified: true,
  mustChangePassword: false,
  wechatLinked: true,
  wechatMiniLinked: true,
});

/** How the teacher signs in, and where she is signed in. It is read again when she comes back from her mail. */
export function useAccountSecurity() {
  const { session } = useSession();
  // Null means not read yet, which differs from a status that says nothing is bound. A demo build
  // has its sample from the first render.
  const [status, setStatus] = useState(isDemoBuild ? sample(session?.email) : null);
  const [loadError, setLoadError] = useState('');
  const [devices, setDevices] = useState<LoginSession[]>([]);

  const readStatus = useCallback(async (signal?: AbortSignal) => {
    if (isDemoBuild) return;
    try {
      setStatus(await getAccountSecurity(signal));
      // Cleared only after a successful read. A failed one sets the error but leaves the last
      // known status in place.
      setLoadError('');
    } catch (error) {
      // An abort comes from leaving the page and is no failure to tell about.
      if (!isAbortError(error)) setLoadError(messageOf(error, '账户安全状态暂时无法读取'));
    }
  }, []);
  /** A failure leaves the list as it is: at first, empty. */
  const readDevices = useCallback(async () => {
    if (!isDemoBuild) await listLoginSessions().then(setDevices, () => undefined);
  }, []);
  const reload = useCallback(() => {
    void readStatus();
    void readDevices();
  }, [readStatus, readDevices]);

  useEffect(() => {
    const leaving = new AbortController();
    // The event also fires when the page is hidden, hence the check. The signal ends reads still
    // under way when the component goes.
    const read = () => document.visibilityState === 'visible' && void readStatus(leaving.signal);
    read();
    void readDevices();
    document.addEventListener('visibilitychange', read);
    return () => {
      document.removeEventListener('visibilitychange', read);
      leaving.abort();
    };
  }, [readStatus, readDevices]);

  return { status, setStatus, loadError, devices, setDevices, readDevices, reload };
}
