/*
 * Gives the user's display name, else the email, else a fixed text; `||` passes over empty strings
 * too.
 */
import { useSession } from '#core/session/session.ts';

export function useOwnName(): string {
  const { session } = useSession();
  return session?.displayName || session?.email || '开发预览账户';
}
