import type { ServiceSubtask, ServiceTaskEvent } from '../contract/service-tasks.ts';

/** Of chores and of their parts. */
export const ServiceTaskStatusLabels: Partial<Record<string, string>> = {
  PUBLISHED: '待认领',
  CLAIMED: '已认领',
  COMPLETED: '已完成',
  ARCHIVED: '已归档',
  ASSIGNED: '待完成',
  SUBMITTED: '待核验',
  APPROVED: '已通过',
  REJECTED: '需重做',
  CANCELLED: '已取消',
};

export const serviceStatusLabel = (status: string): string => ServiceTaskStatusLabels[status] ?? '';

/** The name of somebody who may have left the class. */
export const classmateName = (names: ReadonlyMap<string, string>, studentId: string) =>
  names.get(studentId) ?? '未知同学';

/** One line in the history of a chore. `names` are those of the roster, by id. */
export function describeServiceEvent(
  { eventType, actorStudentId, subtaskId, metadata }: ServiceTaskEvent,
  subtasks: readonly ServiceSubtask[],
  names: ReadonlyMap<string, string>,
): string {
  const part = `分包「${subtasks.find(({ id }) => id === subtaskId)?.title || '未命名'}」`;
  const owner = metadata?.ownerStudentId;
  switch (eventType) {
    case 'PUBLISHED':
      return '班主任发布主任务';
    case 'CLAIMED':
      return `班干部${actorStudentId ? `（${classmateName(names, actorStudentId)}）` : ''}认领主任务`;
    case 'SUBTASK_ASSIGNED':
      return `${part}负责人：${owner ? classmateName(names, owner) : ''}`;
    case 'SUBMITTED':
      return `负责人提交${part}`;
    case 'APPROVED':
      return `${part}通过，${metadata?.isSettled === false ? '学生已离班，未结算' : '已结算 +1'}`;
    case 'REJECTED':
      return `${part}退回重做`;
    default:
      return eventType;
  }
}
