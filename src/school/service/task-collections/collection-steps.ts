import type { TaskCollectionStatus } from '../../contract/task-collections.ts';

/**
 * SEE: who teaches one of its students. LEAD: who made it, and the school's administrators. APPROVE: these
 * administrators; in a personal account its owner is all three.
 */
export type Standing = 'SEE' | 'LEAD' | 'APPROVE';

type Step = readonly [from: readonly TaskCollectionStatus[], by: Standing];

const RUNNING = ['ACTIVE', 'CLOSING'] as const;

const STEPS = {
  SUBMIT_REVIEW: [['DRAFT'], 'LEAD'],
  APPROVE: [['PENDING_REVIEW'], 'APPROVE'],
  TRANSITION: [RUNNING, 'LEAD'],
  ARCHIVE: [['DRAFT', 'PENDING_REVIEW', 'ACTIVE', 'CLOSING', 'CLOSED'], 'LEAD'],
  // It goes on as an approved one, whatever it was.
  RESTORE: [['ARCHIVED'], 'APPROVE'],
  MANAGE_PARTICIPANTS: [['DRAFT', 'PENDING_REVIEW', 'ACTIVE'], 'LEAD'],
  APPEND_RECORD: [RUNNING, 'SEE'],
  APPEND_DOCUMENT: [RUNNING, 'SEE'],
  APPEND_OUTCOME: [RUNNING, 'SEE'],
} satisfies Record<string, Step>;

export type CollectionAction = keyof typeof STEPS;

export const isOpenIn = (action: CollectionAction, status: TaskCollectionStatus) =>
  (STEPS[action] as Step)[0].includes(status);
export const isOpenTo = (action: CollectionAction, standings: readonly Standing[]) =>
  standings.includes((STEPS[action] as Step)[1]);

export const collectionActions = (status: TaskCollectionStatus, standings: readonly Standing[]) =>
  (Object.keys(STEPS) as CollectionAction[]).filter(
    (action) => isOpenIn(action, status) && isOpenTo(action, standings),
  );

/** What leads from one state to another; undefined when nothing does. */
export function stepBetween(from: TaskCollectionStatus, to: TaskCollectionStatus): CollectionAction | undefined {
  if (to === 'PENDING_REVIEW') return 'SUBMIT_REVIEW';
  if (to === 'ACTIVE') return from === 'ARCHIVED' ? 'RESTORE' : 'APPROVE';
  if (to === 'ARCHIVED') return 'ARCHIVE';
  if ((from === 'ACTIVE' && to === 'CLOSING') || (from === 'CLOSING' && to === 'CLOSED')) return 'TRANSITION';
  return undefined;
}
