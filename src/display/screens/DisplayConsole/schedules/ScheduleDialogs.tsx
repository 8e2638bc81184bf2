/*
 * Puts the quiet, photo and lock settings each into a dialog with a shared frame for saving. The
 * caller's open value picks the one that shows, while the frames themselves are all rendered.
 * Fields change the schedule through edit, and the frame around them submits it through save and
 * shows the resulting error or notice.
 */
import type { ReactNode } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Dialog } from '#core/kit/Dialog.tsx';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import { type DisplaySchedules, type ScheduleDialog, stateLabel } from './display-schedules.ts';
import { LockFields } from './LockFields.tsx';
import { PhotoFields } from './PhotoFields.tsx';
import { QuietFields } from './QuietFields.tsx';
import type { ClassSchedule } from './use-class-schedule.ts';

interface ScheduleDialogsProps {
  open: ScheduleDialog | null;
  /** Null without a class. */
  className: string | null;
  schedules: DisplaySchedules;
  onClose(): void;
}

export function ScheduleDialogs({ open, className, schedules, onClose }: ScheduleDialogsProps) {
  // Photo serves two dialogs, as the lock switch is part of the photo schedule. They therefore
  // share one save, one changed flag and one notice.
  const { quiet, photo, timetable, isOn } = schedules;
  const shownName = className ?? '当前班级';
  // Without a class there is no state to tell, so the text asks for one to be chosen.
  const stateOf = (dialog: ScheduleDialog) =>
    className ? `${className} · ${stateLabel(isOn[dialog])}` : '请先选择班级';
  return (
    <>
      <ScheduleDialogFrame
        open={open === 'quiet'}
        title="晚自习安静检测"
        description={`${shownName} · 班级大屏设置`}
        of={quiet}
        onClose={onClose}
      >
        <QuietFields {...quiet} state={stateOf('quiet')} />
      </ScheduleDialogFrame>
      <ScheduleDialogFrame
        open={open === 'photo'}
        title="班级千里眼"
        description={`${shownName} · 班级大屏设置`}
        of={photo}
        onClose={onClose}
      >
        <PhotoFields {...photo} state={stateOf('photo')} />
      </ScheduleDialogFrame>
      <ScheduleDialogFrame
        open={open === 'lock'}
        title="自动锁屏"
        description={`${shownName} · 按班级课表自动管理大屏`}
        of={photo}
        isWaiting={timetable.isChecking}
        onClose={onClose}
      >
        <LockFields {...photo} timetable={timetable} />
      </ScheduleDialogFrame>
    </>
  );
}

function ScheduleDialogFrame({
  of: { isLocked, isSaving, isChanged, canSave, error, notice, save },
  isWaiting = false,
  children,
  ...dialog
}: {
  open: boolean;
  title: string;
  description: string;
  /**
   * The frame never edits, and leaving edit out lets one frame take schedules of different kinds.
   */
  of: Omit<ClassSchedule<unknown>, 'edit'>;
  /** Something else has to be known first. */
  isWaiting?: boolean;
  onClose(): void;
  children: ReactNode;
}) {
  // Closed frames are rendered too, and two of them share the photo schedule, so only the open one
  // may report its changes as unsaved work.
  useUnsavedWork(dialog.open && isChanged);
  return (
    <Dialog
      {...dialog}
      onSubmit={save}
      footer={
        <>
          <p
            role={error ? 'alert' : 'status'}
            className={classNames('mr-auto self-center text-small', error ? 'text-bad' : 'text-good')}
          >
            {error || notice}
          </p>
          <Button type="submit" loading={isSaving} disabled={isLocked || isWaiting || !canSave}>
            保存设置
          </Button>
        </>
      }
    >
      <div data-unwatched className="flex flex-col gap-4">
        {children}
      </div>
    </Dialog>
  );
}
