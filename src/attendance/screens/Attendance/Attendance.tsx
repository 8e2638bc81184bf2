/*
 * Shows the page for calling the roll of the current class, or says why there is none. The roll
 * and its submission are held once, in `ClassRoll`, and handed down to the controls, the list and
 * the dialogs, so all of them act on the same marks. The summary is derived from the same rows. A
 * roll picked in the trend panel comes back through `openRoll`, which lets the marks be dealt with
 * before it moves.
 */
import { useMemo } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { PageShell } from '#core/kit/PageShell.tsx';
import { ListSkeleton } from '#core/kit/Skeleton.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { useOpening } from '#core/kit/use-opening.ts';
import { usePhone } from '#core/kit/use-phone.ts';
import { ServiceErrorPanel } from '#core/request/ServiceErrorPanel.tsx';
import { useLatest } from '#core/use-latest.ts';
import { usePageClass } from '#roster/parts/use-page-class.ts';
import type { AttendanceRow } from '../../model/attendance-row.ts';
import { summarizeRoll } from '../../model/roll-summary.ts';
import { AttendanceToolbar } from './AttendanceToolbar.tsx';
import { NarrowSummary, WideSummary } from './insights/AttendanceSummary.tsx';
import { AttendanceTrendPanel } from './insights/AttendanceTrendPanel.tsx';
import { AttentionRankingPanel } from './insights/AttentionRankingPanel.tsx';
import { RollControls } from './RollControls.tsx';
import { RollProblemPanel } from './RollProblemPanel.tsx';
import { AttendanceRosterPanel } from './roll/AttendanceRosterPanel.tsx';
import { SubmitQuestion } from './SubmitQuestion.tsx';
import { type AttendanceSettings, useAttendanceSettings } from './use-attendance-settings.ts';
import { useRollCall } from './use-roll-call.ts';
import { useSubmitRoll } from './use-submit-roll.ts';
import { VoidAttendanceDialog } from './VoidAttendanceDialog.tsx';

const TITLE = '考勤点名';
const DESCRIPTION = '行政班考勤独立记录；核对后直接提交，同一场次后提交将覆盖先前记录。';

/**
 * A current class goes before the state of the load, so a load that fails later doesn't take the
 * roll off the screen. Without a class, an error is shown first, then the skeleton, and only a
 * finished load may say that there are no classes.
 */
export default function Attendance() {
  const { load, currentClass } = usePageClass();
  const settings = useAttendanceSettings();
  if (currentClass) {
    // As the key, this mounts the roll anew for another account or class, so state kept inside it,
    // such as the open dialog, is never carried over to other students.
    const place = `${settings.accountId} ${currentClass.id}`;
    return <ClassRoll key={place} classId={currentClass.id} settings={settings} />;
  }
  return (
    <PageShell title={TITLE} description={DESCRIPTION}>
      {load.isError ? (
        <ServiceErrorPanel error={load.error} fallbackMessage="班级服务暂时不可用。" onRetry={load.refetch} />
      ) : load.isPending ? (
        <ListSkeleton rows={5} />
      ) : (
        <StatusPanel
          title="还没有班级"
          description="当前账号暂无可用班级。组织班级请联系管理员分配，个人班级可自行创建。"
        />
      )}
    </PageShell>
  );
}

/**
 * The layout follows the width of the page container, not of the window. From 1020px the summary
 * stands in the side column; below that `NarrowSummary` takes its place above the list. Both are
 * mounted and CSS hides one. Without rows, the side column is hidden in the narrow layout.
 */
function ClassRoll({ classId, settings }: { classId: string; settings: AttendanceSettings }) {
  const roll = useRollCall(classId, settings);
  const submission = useSubmitRoll(roll);
  const isPhone = usePhone();
  // `today` is also the key of the trend panel, which therefore starts afresh when the day
  // changes.
  const { rows, today, sessionKey } = roll;
  const { excludeSuspended, excludeLongLeave } = settings;
  // Depends on the two flags, not on `settings`, so a change to another setting doesn't count the
  // roll again.
  const summary = useMemo(
    () => summarizeRoll(rows, { excludeSuspended, excludeLongLeave }),
    [rows, excludeSuspended, excludeLongLeave],
  );
  // The row to be voided is the subject. The dialog is mounted while there is one, is told
  // separately whether it is open, and starts afresh with each new `number`.
  const voiding = useOpening<AttendanceRow>();

  // Always the same functions: a mark must not draw the room and the trend again.
  const openVoidDialog = useLatest(voiding.open);
  const openRoll = useLatest((date: string, session?: string) => {
    // Without a session, any session of that date counts as shown: with the evening roll of
    // 2026-09-01 open, asking for just 2026-09-01 does nothing.
    const isShown = date === roll.date && (session === undefined || session === sessionKey);
    if (isShown) return;
    // The move is handed over as a callback, so it happens only if and when `leaveMarks` runs it.
    // Date and session are changed only where they differ, the date first.
    roll.leaveMarks(() => {
      if (date !== roll.date) roll.chooseDate(date);
      if (session !== undefined && session !== sessionKey) roll.openSession(session);
    });
  });

  // On a phone the toolbar sits in the page header, where it replaces the description; otherwise
  // `RollControls` shows it.
  return (
    <PageShell
      title={TITLE}
      description={isPhone ? undefined : DESCRIPTION}
      actions={isPhone && <AttendanceToolbar roll={roll} submission={submission} className="flex-1" />}
      className="@container"
    >
      <RollProblemPanel roll={roll} />
      <div className="grid grid-cols-[minmax(0,1fr)] items-start gap-x-6 gap-y-4 max-md:gap-y-2 @min-[1020px]:grid-cols-[minmax(0,1fr)_20rem]">
        <div className="flex flex-col gap-4 max-md:gap-2">
          <RollControls roll={roll} submission={submission} />
          {rows.length > 0 && (
            <NarrowSummary
              summary={summary}
              changedCount={roll.changedCount}
              accountId={settings.accountId}
              className="@min-[1020px]:hidden"
            />
          )}
          <AttendanceRosterPanel
            roll={roll}
            showClubBadges={sessionKey === 'evening' && settings.showClubBadges}
            openVoidDialog={openVoidDialog}
          />
        </div>
        <aside
          aria-label="考勤摘要"
          className={classNames('flex flex-col gap-4 max-md:gap-2', rows.length === 0 && '@max-[1020px]:hidden')}
        >
          {rows.length > 0 && <WideSummary summary={summary} className="@max-[1020px]:hidden" />}
          <AttendanceTrendPanel key={today} classId={classId} today={today} onOpenRoll={openRoll} />
          <AttentionRankingPanel classId={classId} hideLongLeave={settings.hideLongLeaveInRanking} />
        </aside>
      </div>
      <SubmitQuestion roll={roll} submission={submission} />
      {voiding.subject && (
        <VoidAttendanceDialog
          key={voiding.number}
          row={voiding.subject}
          roll={roll}
          open={voiding.isOpen}
          onClose={voiding.close}
        />
      )}
    </PageShell>
  );
}
