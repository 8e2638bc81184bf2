import { createRegistry } from './registry.ts';

/** The kinds of class record; `capabilities` are ids of the capability registry. */
export type SpaceType = { id: string; label: string; capabilities: readonly string[] };

export const SpaceTypeRegistry = createRegistry<SpaceType>('SpaceTypeRegistry', [
  { id: 'CLASS', label: '班级', capabilities: ['MEMBERS', 'ATTENDANCE'] },
  { id: 'CLUB', label: '流动班', capabilities: ['MEMBERS'] },
]);
