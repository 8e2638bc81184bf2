import { Maximize, Minimize, Printer } from 'lucide-react';
import { type CSSProperties, useEffect, useRef } from 'react';
import { IconButton } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Sheet } from '#core/kit/Sheet.tsx';
import { usePhone } from '#core/kit/use-phone.ts';
import { useAwake } from '#core/page/use-awake.ts';
import { useFullScreen } from '#core/page/use-full-screen.ts';
import { isFunctionalRoomLayout } from '../../../model/seat-grid.ts';
import type { SeatingMode } from '../../../model/seating-draft.ts';
import type { SeatLayout } from '../../../model/solver-records.ts';
import { useShownPlan } from '../page/use-shown-plan.ts';
import { SidePanelButton, ViewActions } from '../page/ViewActions.tsx';
import { ViewSwitch } from '../page/ViewSwitch.tsx';
import { useSeatingView } from '../seating-view.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { ChartCanvas } from './ChartCanvas.tsx';
import { PerspectiveSwitch, ZoomTools } from './ChartTools.tsx';
import { HelpLine } from './HelpLine.tsx';
import { MoveTools } from './MoveTools.tsx';
import { PlanConflict } from './PlanConflict.tsx';
import { PlanFigures, ScoreDetails } from './PlanFigures.tsx';
import { PrintedTitle } from './PrintedTitle.tsx';
import { paperFor } from './paper.ts';
import { DraftActions, SaveOutcome, VersionBar } from './VersionBar.tsx';
import './chart-frame.css';

const HEADINGS: Record<SeatingMode, { caption: string; title: string; describe: (layout: SeatLayout) => string }> = {
  chart: {
    caption: '座位图画布：算法生成、布局调整与手动微调。',
    title: '座位表排布',
    describe: (layout) =>
      isFunctionalRoomLayout(layout)
        ? '按功能室的桌子布局排座；桌子在“功能室座位表”中调整'
        : `${layout.height}行${layout.width}列 · 每两组自动留出过道，拖动过道可调整`,
  },
  grouped: {
    caption: '分组座位画布：设置组形态与每组容量后自动均匀排布，也可继续手动微调。',
    title: '分组座位排布',
    describe: ({ height, width }) => `${height}行${width}列 · 组形态和容量可在右侧调整，座位仍支持拖动微调`,
  },
  'function-room': {
    caption: '座位图画布：算法生成、布局调整与手动微调。',
    title: '功能室座位排布',
    describe: () => '按真实桌型搭建功能室布局；拖动桌子到空位，或在右侧选中后用方向按钮微调。',
  },
};

/** The chart, and everything that is done to it. */
export function SeatingChartFrame() {
  const { currentClass, draft } = useSeatingWorkbench();
  const { isRulesDialogOpen } = useSeatingView();
  const { label, layout } = useShownPlan();
  const frame = useRef<HTMLDivElement>(null);
  const { isOn: isFull, toggle, leave } = useFullScreen(frame);
  const awake = useAwake();

  // A dialog outside the frame isn't seen in full screen, and why a plan can't be saved is nothing for the class.
  const needsPage = isRulesDialogOpen || draft.save.kind === 'error';
  // biome-ignore lint/correctness/useExhaustiveDependencies: when it begins
  useEffect(() => {
    if (needsPage) leave();
  }, [needsPage]);

  // On phones the chart comes first.
  const isPhone = usePhone();
  const movesStudents = !draft.viewingSaved && !(draft.mode === 'function-room' && draft.deskEditMode);
  const chartTools = (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form
    <div role="group" aria-label="座位表工具" className="flex items-center">
      {!isFull && (
        <IconButton label="打印座位表" onClick={() => window.print()}>
          <Printer />
        </IconButton>
      )}
      <IconButton
        label={isFull ? '退出全屏展示' : '全屏展示座位表'}
        aria-pressed={isFull}
        onClick={() => void toggle()}
      >
        {isFull ? <Minimize /> : <Maximize />}
      </IconButton>
      {!isFull && <SidePanelButton />}
    </div>
  );
  const title = `${currentClass.name || '班级'}座位表`;
  const heading = HEADINGS[draft.mode];
  const paper = paperFor(layout);
  return (
    <div
      ref={frame}
      {...(isFull && awake.events)}
      data-full-screen={isFull}
      data-paper={paper.isUpright ? 'upright' : 'across'}
      style={{ '--paper-scale': paper.scale } as CSSProperties}
      className={classNames('seating-frame kit-paper', isFull && 'dark bg-canvas text-ink-2')}
    >
      {isFull ? (
        <header className="flex min-h-16 items-center gap-4 px-6 print:hidden">
          <div className={classNames('flex min-w-0 items-baseline gap-4', awake.isAwake && 'hidden')}>
            <h2 className="whitespace-nowrap font-semibold text-hero text-ink">{title}</h2>
            <p className="whitespace-nowrap text-ink-3 text-page">{label}</p>
          </div>
          <div className={classNames('flex items-center gap-2', !awake.isAwake && 'not-has-[:focus-visible]:sr-only')}>
            {movesStudents && <MoveTools />}
            <PerspectiveSwitch />
            <ViewActions />
            {!draft.viewingSaved && <DraftActions />}
            {chartTools}
          </div>
          <HelpLine isPublic className={classNames('ml-auto text-lead', !awake.isAwake && 'hidden')} />
        </header>
      ) : (
        <Sheet className="seating-tools print:hidden">
          <VersionBar tools={!isPhone && !movesStudents && chartTools} />
          <SaveOutcome />
          {movesStudents && (
            <div className="@container flex items-center justify-between border-line border-t px-5 py-2.5 max-md:px-4">
              <MoveTools />
              {!isPhone && chartTools}
            </div>
          )}
        </Sheet>
      )}
      <Sheet className="seating-paper">
        <PrintedTitle />
        {!isFull && (
          <div className="px-5 pt-3 max-md:px-4 print:hidden">
            <div className="flex flex-wrap items-center gap-x-4 gap-y-2 max-md:hidden">
              <div className="min-w-0 flex-1">
                <p className="text-note">{heading.caption}</p>
                <div className="flex flex-wrap items-baseline gap-x-3">
                  <h2 className="font-semibold text-ink text-lead">{heading.title}</h2>
                  <p className="text-ink-3 text-note">{heading.describe(layout)}</p>
                </div>
              </div>
              <ViewSwitch />
            </div>
            <div
              className={classNames(
                'flex items-center gap-4 py-1.5 max-md:pt-0',
                !(isPhone && draft.viewingSaved) && 'min-h-10',
              )}
            >
              <HelpLine className="flex-1" />
              {!isPhone && <PerspectiveSwitch />}
            </div>
          </div>
        )}
        <PlanConflict isPublic={isFull} />
        <section aria-label="座位画布" className="seating-canvas">
          <ChartCanvas fillsBox={isFull} />
        </section>
        {!isFull && (
          <>
            {isPhone && (
              <div className="px-4 pb-3 print:hidden">
                <div className="flex items-center justify-between">
                  <span className="text-note">左右滑动查看完整座位图</span>
                  <ZoomTools />
                </div>
                <div className="mt-1 flex flex-wrap gap-2 *:flex-1">
                  <ViewSwitch />
                  <PerspectiveSwitch />
                </div>
              </div>
            )}
            <div className="flex items-center justify-between gap-x-4 border-line border-t px-5 py-2 max-md:px-4 print:hidden">
              <PlanFigures />
              {isPhone ? chartTools : <ZoomTools />}
            </div>
            <ScoreDetails />
            <ProfileLine />
          </>
        )}
      </Sheet>
    </div>
  );
}

function ProfileLine() {
  const { profileLine } = useShownPlan();
  if (!profileLine) return null;
  return (
    <p
      role={profileLine.isError ? 'alert' : undefined}
      className={classNames(
        'border-line border-t px-5 py-2.5 text-note max-md:px-4 print:hidden',
        profileLine.isError && 'text-bad',
      )}
    >
      {profileLine.text}
    </p>
  );
}
