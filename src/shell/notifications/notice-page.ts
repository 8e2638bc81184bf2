import { useClasses } from '#core/classes/use-classes.ts';
import { lastReadClasses } from '#core/classes/workspace-classes.ts';
import { textOf } from '#core/request/text-of.ts';
import type { NoticeKind, NotificationItem } from './notification.ts';

interface NoticePage {
  path: string;
  label: string;
}

type Notice = Pick<NotificationItem, 'payload'>;

/** For which class there is something to follow up; empty for none. */
function classOfNotice({ payload = {} }: Notice): string {
  if (payload.kind === 'followup') return textOf(payload.classGroupId);
  return payload.kind === 'homework' ? textOf(payload.classId) : '';
}

/** The page on which a notice can be followed up. One about a class only where the account in use has that class. */
export function noticePage(notice: Notice): NoticePage | undefined {
  const { payload = {} } = notice;
  const id = (name: string) => encodeURIComponent(textOf(payload[name]));
  const classId = classOfNotice(notice);
  const ofClass = (page: NoticePage) => (classId && lastReadClasses(classId) ? page : undefined);
  switch (payload.kind as NoticeKind) {
    case 'followup': {
      const path = `/class/followups?classId=${id('classGroupId')}&focusId=${id('followupId')}`;
      return ofClass({ path, label: '前往事项跟进' });
    }
    case 'homework':
      return ofClass({ path: `/tasks/assignments?classId=${id('classId')}`, label: '前往作业收集' });
    case 'circle_resource':
      return { path: `/community/circle/${id('circleId')}?view=resources`, label: '前往学校圈' };
  }
}

/** The same for a notice that is open: the classes are read where the page shown has not done it, or before there was this one. */
export function useNoticePage(notice: Notice) {
  const classId = classOfNotice(notice);
  const isUnknown = classId !== '' && !lastReadClasses(classId);
  const load = useClasses(classId, isUnknown);
  return { page: noticePage(notice), isKnown: !isUnknown || load.isSuccess };
}
