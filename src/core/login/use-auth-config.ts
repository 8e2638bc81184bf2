/*
 * Loads the login configuration for an open dialog and offers a retry after a failure.
 */
import { useEffect, useState } from 'react';
import { type AuthConfig, loadAuthConfig } from './login-requests.ts';

/** Reads the configuration when the dialog first opens and keeps it. Closing forgets a failure. */
export function useAuthConfig(open: boolean) {
  const [config, setConfig] = useState<AuthConfig | null>(null);
  const [hasFailed, setHasFailed] = useState(false);
  if (hasFailed && !open) setHasFailed(false);
  // False after a failure, so nothing repeats by itself; `retry` clears the failure and the effect
  // runs again.
  const isWanted = open && !config && !hasFailed;

  useEffect(() => {
    if (!isWanted) return;
    const controller = new AbortController();
    loadAuthConfig(controller.signal).then(
      (loaded) => controller.signal.aborted || setConfig(loaded),
      () => controller.signal.aborted || setHasFailed(true),
    );
    // Closing early aborts; the checks above then keep the abort from counting as a failure.
    return () => controller.abort();
  }, [isWanted]);

  return { config, hasFailed, retry: () => setHasFailed(false) };
}
