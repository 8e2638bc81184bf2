import type { AssignmentPreferences } from '#shell/preferences/model/assignments.ts';

export type HomeworkState = AssignmentPreferences['states'][number];

const CUSTOM = 'ASSIGNMENT_CUSTOM:';
const systemLabels: Record<string, string> = {
  UNRECORDED: '未登记',
  COMPLETED: '已完成',
  MISSING: '缺交',
  INCOMPLETE: '补交',
};

export const isSystemState = ({ status }: HomeworkState) => Object.hasOwn(systemLabels, status);

export function homeworkStateLabel(status: string): string {
  if (Object.hasOwn(systemLabels, status)) return systemLabels[status] ?? status;
  return status.startsWith(CUSTOM) ? `自定义 ${status.slice(CUSTOM.length)}` : status;
}

/** With a further state, whose number no other has. */
export function withNewState(states: readonly HomeworkState[]): HomeworkState[] {
  const taken = new Set(states.map(({ status }) => status));
  let number = [...taken].filter((status) => status.startsWith(CUSTOM)).length + 1;
  while (taken.has(CUSTOM + number)) number += 1;
  return [...states, { status: CUSTOM + number, color: '#94a3b8', points: 0 }];
}
