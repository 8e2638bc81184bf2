import { lastReadClasses } from '#core/classes/workspace-classes.ts';
import { textOf } from '#core/request/text-of.ts';
import type { NoticeKind, NotificationItem } from './notification.ts';

interface NoticePage {
  path: string;
  label: string;
}

/** The page on which a notice can be followed up. One about a class only where the account in use has that class. */
export function noticePage({ payload = {} }: Pick<NotificationItem, 'payload'>): NoticePage | undefined {
  const id = (name: string) => encodeURIComponent(textOf(payload[name]));
  const ofClass = (name: string, page: NoticePage) => {
    const classId = textOf(payload[name]);
    return classId && lastReadClasses(classId) ? page : undefined;
  };
  switch (payload.kind as NoticeKind) {
    case 'followup': {
      const path = `/class/followups?classId=${id('classGroupId')}&focusId=${id('followupId')}`;
      return ofClass('classGroupId', { path, label: '前往事项跟进' });
    }
    case 'homework':
      return ofClass('classId', { path: `/tasks/assignments?classId=${id('classId')}`, label: '前往作业收集' });
    case 'circle_resource':
      return { path: `/community/circle/${id('circleId')}?view=resources`, label: '前往学校圈' };
  }
}
