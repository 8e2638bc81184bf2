import { createContext, useContext } from 'react';
import type { BusinessAccount } from '#core/account/accounts.ts';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import type { SchoolContext } from './school-context.ts';

/** The signed-in user as the service gives it; further fields pass through. */
export interface SessionUser {
  id: number;
  email: string;
  /** The owner key of what this browser keeps for the user; without it the decimal `id`. */
  publicId?: string;
  accountLabel?: string;
  publicCode: string | null;
  gender: string | null;
  displayName?: string | null;
  avatarUrl?: string | null;
  defaultSubject?: string | null;
  profileVersion?: number;
}

export interface SessionContextValue {
  /** Absent for guests, in demo builds and on single-sign-on pages. */
  session?: SessionUser;
  /** A demo build. Not the same as guest preview. */
  preview: boolean;
  schoolContext?: SchoolContext;
  availableAccounts: readonly BusinessAccount[];
  initialClasses?: readonly ClassRecord[];
  initialClassesAccountId?: string;
  updateSessionProfile: (profile: Partial<SessionUser>) => void;
  /** Reads again who she is, and what she may do in the school. */
  refreshSession: () => Promise<void>;
}

export const SessionContext = createContext<SessionContextValue>({
  preview: false,
  availableAccounts: [],
  updateSessionProfile: () => {},
  refreshSession: async () => {},
});

export function useSession(): SessionContextValue {
  return useContext(SessionContext);
}

/** Names the user in everything that a browser keeps per person. */
export function sessionOwnerId(user: Pick<SessionUser, 'id' | 'publicId'>): string {
  return user.publicId || String(user.id);
}

/** Whether she administers the school of the selected account. */
export const administersSchool = ({ schoolContext }: Pick<SessionContextValue, 'schoolContext'>): boolean =>
  schoolContext?.capabilities?.includes('school.manage') ?? false;

/** Whether she may change what a whole school has. In her own account she may, and where nobody knows the service refuses. */
export const managesSchool = ({ schoolContext }: Pick<SessionContextValue, 'schoolContext'>): boolean =>
  schoolContext?.capabilities?.includes('school.manage') ?? true;
