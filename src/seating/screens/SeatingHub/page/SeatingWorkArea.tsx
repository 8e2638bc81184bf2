/*
 * Lays out the work area of one class: a progress line, a warning about settings that failed to
 * sync, and either the chart with its snapshot panel or the student table. SeatingWorkArea starts
 * the hooks that have to run on both pages, so switching between chart and table doesn't stop
 * them. Its parts get no props for the class; they read the draft and the view from the shared
 * contexts. RulesDialog stands outside the switch and can open over either page.
 */
import { Button } from '#core/kit/Button.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { Spinner } from '#core/kit/Spinner.tsx';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import { hasUnsavedEdits } from '../../../model/seating-draft.ts';
import { useSeatKeys } from '../editing/use-seat-keys.ts';
import { useSettingsMemory } from '../editing/use-settings-memory.ts';
import { PrintedTitle } from '../frame/PrintedTitle.tsx';
import { SeatingChartFrame } from '../frame/SeatingChartFrame.tsx';
import { SeatingSidePanel } from '../panel/SeatingSidePanel.tsx';
import { useSeatingView } from '../seating-view.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { RulesDialog } from './RulesDialog.tsx';
import { StudentSeatTable } from './StudentSeatTable.tsx';
import { useClassRecords } from './use-class-records.ts';
import { useGeneration } from './use-generation.ts';
import { useProfileExpiry } from './use-profile-expiry.ts';
import { SIDE_PANEL_ID } from './ViewActions.tsx';
import { ViewSwitch } from './ViewSwitch.tsx';

/** Everything of one class: its chart with what belongs to it, or its students in a table. */
export function SeatingWorkArea() {
  const { draft } = useSeatingWorkbench();
  const { page, isSidePanelShown } = useSeatingView();
  const { warning, retry } = useSettingsMemory();
  // This hook and the two after it are called for their effects alone and hand nothing back here.
  // Moved into the chart branch, they would end whenever the table is opened.
  useClassRecords();
  useProfileExpiry();
  useSeatKeys();
  // A running save counts as unsaved work too: leaving before it is through could lose the seats
  // even if no edit is marked as open any more.
  useUnsavedWork(
    hasUnsavedEdits(draft) || draft.save.kind === 'saving',
    '座位调整还没有保存，离开后将丢失。是否继续？',
  );

  // The side panel is hidden rather than removed, so it keeps its state while the chart is shown.
  // On wide screens the grid gets its second column of 20rem only while the panel is not hidden.
  // Changing to the table unmounts both chart and panel.
  return (
    <div data-desktop-seating-page className="flex flex-col gap-4 max-md:gap-2">
      <ProgressLine />
      {warning && (
        <p
          role="alert"
          className="flex flex-wrap items-center gap-x-3 gap-y-2 rounded-sheet border border-line bg-warn-soft px-5 py-2.5 text-small text-warn max-md:rounded-none max-md:px-4 print:hidden"
        >
          {warning}
          <Button variant="secondary" size="sm" onClick={() => void retry()}>
            重试云端同步
          </Button>
        </p>
      )}
      {page === 'chart' ? (
        <div className="grid items-start gap-4 max-md:gap-2 xl:has-[>#seating-controls:not([hidden])]:grid-cols-[minmax(0,1fr)_20rem]">
          <SeatingChartFrame />
          {/* It scrolls by itself, so that one sees on the chart what comes of it. */}
          <aside
            id={SIDE_PANEL_ID}
            aria-label="座位快照"
            hidden={!isSidePanelShown}
            className="xl:sticky xl:top-[calc(var(--top-bar)+16px)] xl:*:max-h-[calc(100dvh-var(--top-bar)-104px)] xl:*:overflow-y-auto"
          >
            <SeatingSidePanel view="snapshots" />
          </aside>
        </div>
      ) : (
        <StudentTableSheet />
      )}
      <RulesDialog />
    </div>
  );
}

/** On phones the switch that opens the table stands below the chart. */
const intoView = (head: HTMLElement | null) => head?.scrollIntoView({ block: 'nearest' });

/**
 * The head scrolls into view when it mounts. intoView is the same function on each render, so
 * React doesn't call it again and later updates leave the scroll position alone.
 */
function StudentTableSheet() {
  // The chart frame is not mounted beside the table, so the notice is repeated here. It waits
  // while candidates are computed, as the progress line speaks then.
  const { progress, notice } = useSeatingWorkbench().draft;
  return (
    <Sheet>
      <PrintedTitle />
      <div
        ref={intoView}
        className="flex scroll-mt-(--top-bar) flex-wrap items-center justify-between gap-x-4 gap-y-2 px-5 pt-3 max-md:px-4 print:hidden"
      >
        <p className="text-note">学生表格：核对名单与座位分配，切换回座位表继续排座。</p>
        <ViewSwitch />
      </div>
      {notice && !progress && (
        <p role="alert" className="px-5 pt-2 text-small text-warn max-md:px-4 print:hidden">
          {notice}
        </p>
      )}
      <StudentSeatTable />
    </Sheet>
  );
}

/** Floats over the page, so that nothing moves for the moment that it takes. */
function ProgressLine() {
  // Set only while candidates are being computed; without it the box is gone but its frame stays.
  const { progress } = useSeatingWorkbench().draft;
  const { cancelGeneration } = useGeneration();
  // The status region is there before any text, because screen readers announce changes more
  // reliably in a region they already know. The frame lets clicks through to the page, and only
  // the box takes them, for the cancel button. The box starts transparent and begins to fade in
  // after 500 ms, so a quick run ends without a flash.
  return (
    <div role="status" className="pointer-events-none fixed inset-x-0 top-(--top-bar) z-30 flex justify-center px-4">
      {progress && (
        <p className="pointer-events-auto mt-3 flex items-center gap-3 rounded-pop border border-line bg-raised py-2 pr-2 pl-4 text-ink text-small shadow-pop transition-opacity delay-500 starting:opacity-0">
          <Spinner />
          正在计算座位方案，已完成 {progress.completedCandidates}/{progress.totalCandidates} 个候选。
          <Button variant="ghost" size="sm" onClick={cancelGeneration}>
            取消计算
          </Button>
        </p>
      )}
    </div>
  );
}
