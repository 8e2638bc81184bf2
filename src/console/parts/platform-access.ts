import { createContext, useContext } from 'react';
import type { PlatformAccess } from '../contract/access.ts';

export const PlatformAccessContext = createContext<PlatformAccess>({
  canRead: false,
  canAnnotateUsers: false,
  canManageMembers: false,
  canManageSecurity: false,
  canManageChannels: false,
  canExportUsers: false,
  canEditContent: false,
  canReviewContent: false,
  adminSessionActive: false,
  adminSessionExpiresAt: null,
});

/** What the operator may do: pages of the console judge by this alone. */
export const usePlatformAccess = () => useContext(PlatformAccessContext);

export const ACCESS_REFRESH_EVENT = 'kelvo:admin-access-refresh';

/** After a write that may have changed what the operator herself may do. */
export const refreshPlatformAccess = () => window.dispatchEvent(new Event(ACCESS_REFRESH_EVENT));
