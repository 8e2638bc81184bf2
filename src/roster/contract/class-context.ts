/*
 * Describes the class a page works in: its workspace, its owner and what the user may do there.
 * `ClassAction` is derived from `CLASS_ACTIONS`, so an action added to that list is at once
 * accepted in `allowedActions`.
 */
import type { ClassGroupType, WorkspaceKind } from '../contract.ts';

export const CLASS_CONTEXT_VERSION = '1.0.0';

export interface ClassSpaceContext {
  contractVersion: typeof CLASS_CONTEXT_VERSION;
  workspace: { kind: WorkspaceKind; id: string; name: string; timeZone: string };
  space: {
    id: string;
    type: ClassGroupType;
    name: string;
    owner: { kind: WorkspaceKind; id: string };
    status: string;
    supportedCapabilities: ('MEMBERS' | 'ATTENDANCE')[];
    /** Pages enable their controls by `allowedActions`. */
    authorization: { spaceId: string; allowedActions: ClassAction[]; policyVersion: string };
  };
}

export const CLASS_ACTIONS = [
  'SPACE_VIEW',
  'SPACE_EDIT',
  'SPACE_ARCHIVE',
  'MEMBER_VIEW',
  'MEMBER_MANAGE',
  'ATTENDANCE_VIEW',
  'ATTENDANCE_MANAGE',
  'FOLLOWUP_MANAGE',
  'POINTS_RECORD',
] as const;

/**
 * Without `as const` on the list this would widen to `string`.
 */
export type ClassAction = (typeof CLASS_ACTIONS)[number];
