/** The words around a task board. */
export interface TaskBoardFraming {
  eyebrow: string;
  title: string;
  description: string;
  createLabel: string;
  /**
   * The heading of CreateTaskDialog.
   */
  createTitle: string;
  namePlaceholder: string;
  detailEyebrow: string;
  emptySelectionHint: string;
}

/**
 * CreateTaskDialog gets its framing as a prop and passes the whole object on to TaskContent, which
 * reads namePlaceholder from it, so neither names a particular board.
 */
export const HOMEWORK_BOARD_FRAMING: TaskBoardFraming = {
  eyebrow: '教学安排',
  title: '作业收集',
  description: '作业与任务都可按学生登记完成情况，状态点击后即时保存。',
  createLabel: '新建作业或任务',
  createTitle: '新建作业或任务',
  namePlaceholder: '例如：完成第三单元练习',
  detailEyebrow: '作业收集详情',
  emptySelectionHint: '从上方选择作业',
};

export const TASK_RULE_NOTES = [
  { title: '任务状态可追踪', description: '发布、撤回、结束、提交分别处理，历史记录不会被直接删除。' },
  { title: '按班级授权', description: '教师只能管理已授权的班级。' },
  { title: '提交数据保留', description: '结束和提交只改变登记状态，学生提交与统计仍可回查。' },
];
