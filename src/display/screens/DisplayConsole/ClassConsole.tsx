/*
 * Manages the displays of one class: lists authorized devices and compatibility links, and opens
 * their remarks, schedules and remote view. The hooks are joined here. `useClassDisplays` supplies
 * the lists that links, remarks and the remote view work on, and the busy flags of links and
 * remote view lock each other's controls. A refusal or a failed first read takes the place of the
 * lists, while a later failure is told beneath them. Dialogs stand outside the sheet and open from
 * state kept here or in the hooks.
 */
import { Presentation, QrCode } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { Button, buttonLook } from '#core/kit/Button.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { messageOf } from '#core/request/errors.ts';
import { momentText } from '#core/time/moment-text.ts';
import { isInForce } from '../../model/class-displays.ts';
import { CompatibilityLinks } from './CompatibilityLinks.tsx';
import { DisplaySettings } from './DisplaySettings.tsx';
import { DeviceRemarkDialog } from './devices/DeviceRemarkDialog.tsx';
import { DisplayDeviceList } from './devices/DisplayDeviceList.tsx';
import { useRemarkEditor } from './devices/use-remark-editor.ts';
import { type ScheduleDialog, useDisplaySchedules } from './schedules/display-schedules.ts';
import { ScheduleDialogs } from './schedules/ScheduleDialogs.tsx';
import { isRefusal, useClassDisplays } from './use-class-displays.ts';
import { type LinkOperations, useLinkOperations } from './use-link-operations.ts';
import { useServiceClock } from './use-service-clock.ts';
import { DisplayDeviceDetail } from './watch/DisplayDeviceDetail.tsx';
import { useRemoteWatchController } from './watch/remote-watch-controller.ts';

/**
 * The lists are filtered by `now`, so with a redraw every 5 seconds a display that has lapsed
 * leaves them without being read again.
 */
const REDRAW_MS = 5_000;

/**
 * Times are given in the school's zone, whatever zone the browser is in.
 */
const schoolMoment = (time: string) => momentText(time, 'Asia/Shanghai');

/**
 * A failed read as the panel needs it. The caller gives one for the classes, and the component
 * builds one for the displays.
 */
interface Failure {
  message: string;
  retry(): void;
  isRetrying: boolean;
}

interface ClassConsoleProps {
  /**
   * Null while the classes are being read, when reading them failed, and when there is none; the
   * next two props tell these cases apart.
   */
  currentClass: ClassRecord | null;
  /** Nobody knows yet whether there is one. */
  isReadingClasses: boolean;
  /** Why there is no class to choose. */
  failure: Failure | null;
  /**
   * Drawn by the caller but locked from here: another class means another key, and remounting
   * would drop the state of an action still running.
   */
  classPicker(isLocked: boolean): ReactNode;
}

/** The displays of one class: give it the class's id as its key. */
export function ClassConsole({ currentClass, isReadingClasses, failure, classPicker }: ClassConsoleProps) {
  // Hooks must run in every drawing, so without a class they are called with null rather than
  // skipped.
  const classId = currentClass?.id ?? null;
  const className = currentClass?.name ?? null;
  const now = useServiceClock(REDRAW_MS);
  const displays = useClassDisplays(classId);
  const isLoading = isReadingClasses || displays.isLoading;
  const links = useLinkOperations(classId, className ?? '', displays);
  const schedules = useDisplaySchedules(classId);
  const [openSchedule, setOpenSchedule] = useState<ScheduleDialog | null>(null);
  // Looks through devices and links alike, and learns when link work is running. `watch.opening`
  // is the detail's key, so another number mounts the detail afresh.
  const watch = useRemoteWatchController({
    displays: [...displays.devices, ...displays.links],
    isLinkBusy: links.isBusy,
  });
  // Shares the notice of the link operations, so news about a remark appears in the same place
  // under the list.
  const remark = useRemarkEditor(displays, links.setNotice);

  // Asks for the schedules again at each opening, so the dialog need not rely on what was read
  // when the page opened.
  function openDialog(dialog: ScheduleDialog) {
    schedules.readAgain();
    setOpenSchedule(dialog);
  }

  // A refusal means this account may not manage the class, so a permission panel without a retry
  // replaces the lists, and the schedule settings are not drawn either.
  const isRefused = isRefusal(displays.error);
  // Either kind of work locks the class picker and the device actions. A remark being saved locks
  // the picker only.
  const isActing = links.isBusy || watch.busy;
  // Used in one of two places. If the displays were never read, it fills the panel instead of the
  // lists; if they were read before and a refresh fails, the old lists stay and only its message
  // is added. A failure to read the classes comes before both.
  const loadFailure = displays.error && {
    message: messageOf(displays.error, '暂时无法读取大屏授权，请重试。'),
    retry: displays.refresh,
    isRetrying: displays.isLoading,
  };
  // Where nothing was read, an empty list would be a lie.
  const nothingRead = failure ?? (displays.isRead ? null : loadFailure);

  return (
    <>
      <Sheet className="xl:col-start-1">
        <SheetHead
          title={
            <span className="flex items-center gap-2">
              <Presentation className="size-4.5 text-ink-2" />
              班级大屏授权
            </span>
          }
        >
          {classPicker(isActing || remark.isBusy)}
          <a href="/student/screen" target="_blank" rel="noreferrer" className={buttonLook('secondary')}>
            <QrCode />
            打开扫码大屏
          </a>
        </SheetHead>
        {isRefused ? (
          <SheetPart>
            <StatusPanel
              compact
              tone="permission"
              title={isGuestPreview() ? '登录后可以管理班级大屏' : '这个班级的大屏由班主任和管理员管理'}
            />
          </SheetPart>
        ) : nothingRead ? (
          <SheetPart>
            <LoadFailure {...nothingRead} />
          </SheetPart>
        ) : (
          <>
            <DisplayDeviceList
              devices={displays.devices.filter((device) => isInForce(device, now))}
              now={now}
              showRefresh={false}
              loading={isLoading}
              refreshDisabled={classId === null}
              actionsDisabled={isActing}
              formatDate={schoolMoment}
              onRefresh={displays.refresh}
              onWatch={watch.open}
              onEditRemark={remark.open}
              onRevoke={links.revoke}
              onQuietSettings={() => openDialog('quiet')}
              onPhotoSettings={() => openDialog('photo')}
              onLockSettings={() => openDialog('lock')}
            />
            {links.latest ? <LatestLink address={links.latest} onCopy={links.copy} /> : null}
            <Messages alerts={[loadFailure?.message, links.error]} notice={links.notice} />
            <CompatibilityLinks
              links={displays.links.filter((link) => isInForce(link, now))}
              operations={links}
              isLoading={isLoading}
              isDisabled={classId === null}
              isWatchBusy={watch.busy}
              formatDate={schoolMoment}
              onRefresh={displays.refresh}
              onWatch={watch.open}
            />
          </>
        )}
        <SheetPart className="py-3">
          <p className="text-note">授权仅限当前班级；考勤和评价提交会核验教师权限，不共享教师登录态。</p>
        </SheetPart>
      </Sheet>
      {isRefused ? null : (
        <aside className="xl:col-start-2 xl:row-span-2 xl:row-start-1">
          <DisplaySettings
            className={className}
            isOn={schedules.isOn}
            onOpen={(dialog) => {
              // Removes messages left from earlier work on the photo schedule before a dialog is
              // opened from this side.
              schedules.photo.clearMessages();
              openDialog(dialog);
            }}
          />
        </aside>
      )}
      <ScheduleDialogs
        open={openSchedule}
        className={className}
        schedules={schedules}
        onClose={() => setOpenSchedule(null)}
      />
      {remark.dialog ? <DeviceRemarkDialog {...remark.dialog} /> : null}
      {watch.detail ? <DisplayDeviceDetail key={watch.opening} {...watch.detail} /> : null}
    </>
  );
}

/**
 * The caller's `isRetrying` puts the button into its loading state, so the panel stays in place
 * while the read runs again.
 */
function LoadFailure({ message, retry, isRetrying }: Failure) {
  const retryButton = (
    <Button variant="secondary" size="sm" loading={isRetrying} loadingText="重试中…" onClick={retry}>
      重试
    </Button>
  );
  return <StatusPanel compact tone="error" title={message} action={retryButton} />;
}

/** Shown once: nobody can read its token again. */
function LatestLink({ address, onCopy }: { address: string; onCopy: LinkOperations['copy'] }) {
  // The same words label the link and go to `onCopy`, so the two cannot drift apart.
  const openLabel = '打开授权大屏';
  return (
    <SheetPart className="flex flex-wrap items-center gap-2">
      <p className="w-full break-all rounded-control bg-sunken px-3 py-2 text-ink text-small">{address}</p>
      <a href={address} target="_blank" rel="noreferrer" className={buttonLook('secondary', 'sm')}>
        {openLabel}
      </a>
      <Button variant="secondary" size="sm" onClick={() => onCopy(address, openLabel)}>
        复制链接
      </Button>
    </SheetPart>
  );
}

/**
 * Alerts may be undefined or empty and are dropped first; with none left and no notice, nothing is
 * drawn, not even an empty part of the sheet. Errors are announced as alerts, the notice as a mere
 * status.
 */
function Messages({ alerts, notice }: { alerts: (string | undefined)[]; notice: string }) {
  const shown = alerts.filter(Boolean);
  if (shown.length === 0 && !notice) return null;
  return (
    <SheetPart className="flex flex-col gap-1 py-3 text-small">
      {shown.map((text) => (
        <p key={text} role="alert" className="text-bad">
          {text}
        </p>
      ))}
      {notice ? <p role="status">{notice}</p> : null}
    </SheetPart>
  );
}
