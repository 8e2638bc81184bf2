/*
 * Supplies five made-up notices for a demo build, with times as ready words such as '昨天 16:30'
 * instead of timestamps.
 */
import type { NotificationItem } from './notification.ts';

type DemoNotification = NotificationItem & { actionLabel?: string };

/**
 * The number decides more than the id: 1 and 2 come out unread, 3 to 5 read. The id pattern is
 * meant for single digits, as 3 gives 'notice-003'.
 */
const notice = (
  number: number,
  type: NotificationItem['type'],
  title: string,
  content: string,
  receivedAt: string,
  actionLabel?: string,
): DemoNotification => ({
  id: `notice-00${number}`,
  type,
  title,
  content,
  receivedAt,
  read: number > 2,
  courseDetails: [],
  actionLabel,
});

/** What a demo build shows in place of the inbox. */
export const demoNotifications: readonly DemoNotification[] = [
  notice(1, '审批', '3 项申请等待处理', '两份请假申请和一份转班申请已等待超过一天。', '今天 09:20', '去处理'),
  notice(2, '考勤', '初二3班早读考勤待核对', '有 2 名学生尚未登记，请在第一节课前确认。', '今天 07:50', '去核对'),
  notice(3, '成绩', '期中数学成绩已核对', '45 名学生的成绩已全部核对，可以发布。', '昨天 16:30', '查看成绩'),
  notice(4, '系统', '升年级预检已完成', '没有发现需要处理的班级。', '昨天 10:05', '查看结果'),
  notice(5, '组织', '数学备课组更换组长', '从本周起由周老师负责。', '8月28日'),
];
