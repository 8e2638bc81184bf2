import { useLayoutEffect } from 'react';
import { Navigate } from 'react-router';
import { keepReturnPath } from '#core/session/return-path.ts';

/** Sends a signed-out visitor to the start; after signing in she comes back. */
export function ReturnToRedirect({ returnTo }: { returnTo: string }) {
  useLayoutEffect(() => keepReturnPath(returnTo), [returnTo]);
  return <Navigate to="/" replace />;
}
