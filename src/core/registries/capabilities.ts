import { createRegistry } from './registry.ts';

/** Something a space (class or club) can do, with the actions that belong to it. */
export type SpaceCapability = { id: string; label: string; actions: readonly string[] };

export const CapabilityRegistry = createRegistry<SpaceCapability>('CapabilityRegistry', [
  { id: 'MEMBERS', label: '成员', actions: ['MEMBER_VIEW', 'MEMBER_MANAGE'] },
  { id: 'ATTENDANCE', label: '考勤', actions: ['ATTENDANCE_VIEW', 'ATTENDANCE_MANAGE'] },
]);
