/** How a student stands with one homework, as the teacher has it on record. */
export type AssignmentState = 'UNRECORDED' | 'COMPLETED' | 'MISSING' | 'INCOMPLETE';

/** Where a click on a homework dot leads. */
export const HOMEWORK_STATUS_CYCLE: Record<AssignmentState, AssignmentState> = {
  UNRECORDED: 'COMPLETED',
  COMPLETED: 'MISSING',
  MISSING: 'INCOMPLETE',
  INCOMPLETE: 'UNRECORDED',
};

const BADGES = {
  UNRECORDED: { label: '未登记', tone: 'muted', dot: 'dotted' },
  COMPLETED: { label: '已完成', tone: 'success', dot: 'ring' },
  MISSING: { label: '缺交', tone: 'danger', dot: 'full' },
  INCOMPLETE: { label: '补交', tone: 'warning', dot: 'half' },
} as const satisfies Record<AssignmentState, object>;

/** An unknown state counts as not recorded. */
export function homeworkStatusBadge(state: string | undefined): (typeof BADGES)[AssignmentState] {
  return Object.hasOwn(BADGES, state ?? '') ? BADGES[state as AssignmentState] : BADGES.UNRECORDED;
}
