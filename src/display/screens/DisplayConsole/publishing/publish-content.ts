export type PublishContentType = 'announcement' | 'convention' | 'personal';

interface PublishContent {
  type: PublishContentType;
  title: string;
  description: string;
  /** Over the dialog in which it is written. */
  dialogTitle: string;
}

/** In the order in which the preview shows them. */
export const publishContents: readonly [PublishContent, ...PublishContent[]] = [
  {
    type: 'announcement',
    title: '班级公告',
    description: '已发布的公告会在班级大屏上同步展示。',
    dialogTitle: '发布班级公告',
  },
  {
    type: 'convention',
    title: '班级公约',
    description: '公约按条汇总展示，子项目会以层级条文呈现。',
    dialogTitle: '发布班级公约',
  },
  {
    type: 'personal',
    title: '个人提醒',
    description: '批量选择学生合并发送一条提醒，并分别确认收到与回复。',
    dialogTitle: '班级大屏个人提醒',
  },
];

export const publishContentOf = (type: PublishContentType): PublishContent =>
  publishContents.find((content) => content.type === type) ?? publishContents[0];
