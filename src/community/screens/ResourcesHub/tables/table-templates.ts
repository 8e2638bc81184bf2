/** A blank table that the browser writes. */
export interface TableTemplate {
  /**
   * Used as the name of the saved file and as the React key of the card, so it must be unique and
   * carry its own .csv ending.
   */
  filename: string;
  label: string;
  description: string;
  /**
   * Column heads from left to right; they become the first row of the file.
   */
  headers: readonly string[];
}

/**
 * TableResources draws a card with a download button for each entry, in this order.
 */
export const tableTemplates: readonly TableTemplate[] = [
  {
    filename: '班级值日安排表.csv',
    label: '值日安排表',
    description: '安排日期、值日岗位与完成情况。',
    headers: ['日期', '值日岗位', '负责人', '完成情况', '备注'],
  },
  {
    filename: '班级事务记录表.csv',
    label: '班级事务记录表',
    description: '记录班会、活动、物品与跟进事项。',
    headers: ['日期', '事项', '负责人', '截止日期', '处理状态', '备注'],
  },
  {
    filename: '家校联系记录表.csv',
    label: '家校联系记录表',
    description: '空白记录模板，不含学生或家长信息。',
    headers: ['日期', '联系主题', '沟通方式', '后续事项', '跟进日期', '备注'],
  },
  {
    filename: '班级表扬记录表.csv',
    label: '班级表扬记录表',
    description: '记录表扬事项与荣誉展示。',
    headers: ['日期', '姓名', '表扬事项', '记录人', '备注'],
  },
];
