/*
 * Derives fixed flags from the role: reading is open to each role, annotating and editing to all
 * but viewer, the rest to admin alone.
 */
import type { ConsoleRole, PlatformRights } from '../contract/access.ts';

/** Who may do what in the console. */
export function rightsOf(role: ConsoleRole): PlatformRights {
  const isAdmin = role === 'admin';
  const edits = role !== 'viewer';
  return {
    canRead: true,
    canAnnotateUsers: edits,
    canManageMembers: isAdmin,
    canManageSecurity: isAdmin,
    canManageChannels: isAdmin,
    canExportUsers: isAdmin,
    canEditContent: edits,
    canReviewContent: isAdmin,
  };
}
