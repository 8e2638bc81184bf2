/*
 * Shows who looked at sensitive records in the student's class, as a list loaded for the whole
 * class and not for this student alone. The load waits until the dialog is open and a class is
 * known.
 */
import { Dialog } from '#core/kit/Dialog.tsx';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { momentText } from '#core/time/moment-text.ts';
import { getClassProfileAccessLog } from '#roster/client/private-profile.ts';
import type { StudentDialogProps } from '../StudentDialogs.tsx';
import { useStudentPage } from '../student-page.ts';

export function AccessLogDialog({ open, onClose }: StudentDialogProps) {
  const { student } = useStudentPage();
  const classId = student.class?.id ?? '';
  // The class id is part of the key, so the logs of two classes stay apart. Below, fetching is
  // tested before error and data: while a load runs, its status line takes the place of an earlier
  // list or message.
  const load = useLoad(
    ['profile-access-log', classId],
    () => getClassProfileAccessLog(classId),
    open && classId !== '',
  );
  return (
    <Dialog
      open={open}
      onClose={onClose}
      title="档案访问记录"
      description="本班学生敏感档案被确认查看的记录；班主任可见。"
    >
      {load.isFetching ? (
        <p role="status">正在加载访问记录…</p>
      ) : load.isError ? (
        <p role="alert" className="text-bad">
          {messageOf(load.error, '访问记录读取失败')}
        </p>
      ) : load.data?.length ? (
        <ul className="divide-y divide-line">
          {load.data.map(({ id, confirmByName, studentName, confirmAt }) => (
            <li key={id} className="flex flex-wrap justify-between gap-x-4 py-2">
              <span className="text-ink">
                {confirmByName || '未命名账号'} 查看了 {studentName} 的档案
              </span>
              <span className="text-ink-3 text-small">{confirmAt ? momentText(confirmAt) : '待确认'}</span>
            </li>
          ))}
        </ul>
      ) : (
        <p>暂无访问记录。</p>
      )}
    </Dialog>
  );
}
