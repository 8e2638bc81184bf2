/*
 * Runs a phone-sized preview app whose screens share one reducer state held in memory. The shell
 * creates that state, looks up the component for the active view and hands it the state and the
 * dispatcher; views answer with actions, and the reducer's next state redraws header, notice, view
 * and bottom bar together. Changing screens is itself an action, NAVIGATE, so neither the URL nor
 * a router takes part. The shell also owns the interval behind the timer, because a view is
 * unmounted as soon as another one opens.
 */
import { BookOpen, ChartColumn, ChevronDown, ChevronLeft, House, Info, UserRound, UsersRound } from 'lucide-react';
import { type ComponentType, useEffect, useReducer } from 'react';
import { IconButton } from '#core/kit/Button.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { createLedgerReferenceState, type ReferenceView, reduceLedgerReference } from '../../model/ledger-reference.ts';
import { ReuseMap } from './ReuseMap.tsx';
import { CLASS_LABEL, type ReferenceViewProps, TERM_LABEL, viewTitles } from './reference-page.ts';
import { ReferenceAssignmentsView } from './views/ReferenceAssignmentsView.tsx';
import { ReferenceAttendanceView } from './views/ReferenceAttendanceView.tsx';
import { ReferenceEvaluationView } from './views/ReferenceEvaluationView.tsx';
import { ReferenceGradesView } from './views/ReferenceGradesView.tsx';
import { ReferenceHomeView } from './views/ReferenceHomeView.tsx';
import { ReferenceInsightsView } from './views/ReferenceInsightsView.tsx';
import { ReferenceProfileView } from './views/ReferenceProfileView.tsx';
import { ReferenceRosterView } from './views/ReferenceRosterView.tsx';
import { ReferenceSeatingView } from './views/ReferenceSeatingView.tsx';
import { ReferenceToolsView } from './views/ReferenceToolsView.tsx';

/**
 * Typing this as a Record over ReferenceView makes the compiler reject a view without a component.
 * It holds components rather than elements, so just the one looked up for the active view gets
 * rendered.
 */
const VIEWS: Record<ReferenceView, ComponentType<ReferenceViewProps>> = {
  home: ReferenceHomeView,
  roster: ReferenceRosterView,
  evaluation: ReferenceEvaluationView,
  attendance: ReferenceAttendanceView,
  assignments: ReferenceAssignmentsView,
  grades: ReferenceGradesView,
  seating: ReferenceSeatingView,
  tools: ReferenceToolsView,
  insights: ReferenceInsightsView,
  profile: ReferenceProfileView,
};

/**
 * The views reachable from the bottom bar. ReferenceHeader reads the same list to decide whether a
 * view needs a way back, so adding an entry here also removes the back button from that view. The
 * bar's grid has four columns to fit these entries.
 */
const NAVIGATION: { label: string; view: ReferenceView; Icon: typeof House }[] = [
  { label: '首页', view: 'home', Icon: House },
  { label: '班级', view: 'roster', Icon: UsersRound },
  { label: '统计', view: 'insights', Icon: ChartColumn },
  { label: '我的', view: 'profile', Icon: UserRound },
];

/**
 * Milliseconds between two TICK_TIMER actions while the timer runs.
 */
const TICK_MS = 1000;

/** A teacher's day on a phone, played with a class that exists nowhere: nothing is read, sent or kept. */
export default function BehaviorLedgerReference() {
  // The third argument is passed uncalled, so React builds the initial state once per mount
  // instead of on each render. Leaving the page unmounts this component and drops the state with
  // it.
  const [state, send] = useReducer(reduceLedgerReference, undefined, createLedgerReferenceState);
  const { activeView, notice, timerRunning } = state;
  // The capital letter matters: JSX treats a lowercase tag as an HTML element and would not render
  // the component held in the variable.
  const View = VIEWS[activeView];

  // Depends on timerRunning alone, so the render caused by each tick leaves the interval in place
  // instead of restarting it. As it sits in the shell, the ticks go on while the user visits other
  // views. The dispatcher from useReducer is stable and needs no place in the dependencies.
  useEffect(() => {
    // While the timer stands still no interval exists, so an idle page sends no actions.
    if (!timerRunning) return;
    const timer = setInterval(() => send({ type: 'TICK_TIMER' }), TICK_MS);
    // Runs when timerRunning turns false and on unmount. Without it, stopping and starting again
    // would leave two intervals, and two ticks would arrive each second.
    return () => clearInterval(timer);
  }, [timerRunning]);

  // Notice and navigation stay outside the scrolling area and so remain in view. The area is keyed
  // by the view's name, which remounts it on each change: scroll position goes, and so does
  // whatever a view keeps in its own useState, such as a filter or an open row. Anything that must
  // survive a change of view belongs in the reducer state.
  return (
    <div data-page-shell-contract="mobile-reference-preview" className="flex flex-col gap-4 max-md:px-4 max-md:pt-4">
      <p role="note" className="flex items-start gap-2 rounded-control bg-info-soft px-3 py-2 text-info text-small">
        <Info className="mt-0.5 shrink-0" />
        学生评价参考版：所有姓名和教学记录均为虚构预览数据；本功能不调用业务 API、不写数据库，刷新后恢复初始状态。
      </p>
      <div className="grid items-start justify-center gap-6 xl:grid-cols-[430px_minmax(0,1fr)]">
        <section
          aria-label="学生评价移动端参考应用"
          className="flex h-[max(600px,calc(100dvh-170px))] w-full max-w-107.5 flex-col overflow-hidden rounded-drawer border border-line-strong bg-canvas xl:h-195"
        >
          <ReferenceHeader state={state} send={send} />
          {notice && (
            <div role="status" className="flex items-center gap-2 bg-primary-soft px-4 py-2 text-primary text-small">
              <Info className="shrink-0" />
              <span className="min-w-0 flex-1">{notice}</span>
              <button
                type="button"
                onClick={() => send({ type: 'DISMISS_NOTICE' })}
                className="shrink-0 rounded-control px-2 py-1 font-semibold hover:bg-sheet"
              >
                知道了
              </button>
            </div>
          )}
          {/* Each view begins anew at its top. */}
          <div key={activeView} className="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto p-4 *:shrink-0">
            <View state={state} send={send} />
          </div>
          <nav aria-label="行为簿参考应用底部导航" className="grid grid-cols-4 border-line border-t bg-sheet">
            {NAVIGATION.map(({ label, view, Icon }) => (
              <button
                key={view}
                type="button"
                aria-current={view === activeView ? 'page' : undefined}
                onClick={() => send({ type: 'NAVIGATE', view })}
                className="flex min-h-14 flex-col items-center justify-center gap-0.5 text-ink-3 text-note transition-colors hover:text-ink focus-visible:-outline-offset-2 aria-[current]:font-semibold aria-[current]:text-primary"
              >
                <Icon className="size-5" />
                {label}
              </button>
            ))}
          </nav>
        </section>
        <ReuseMap />
      </div>
    </div>
  );
}

/**
 * Shows the active view's title, with a back button or a plain book icon before it. Back leads to
 * home rather than to the view visited last, as no history is kept here. The class and term line
 * is a button too, and opens the roster.
 */
function ReferenceHeader({ state: { activeView }, send }: ReferenceViewProps) {
  // For example, 'grades' is not in NAVIGATION and gets the back button, while 'insights' is there
  // and gets the book icon.
  const isTopLevel = NAVIGATION.some(({ view }) => view === activeView);
  return (
    <header className="flex items-center gap-2 border-line border-b bg-sheet px-4 py-2.5">
      {isTopLevel ? (
        <span className="grid size-9 shrink-0 place-items-center rounded-control bg-primary-soft text-primary">
          <BookOpen />
        </span>
      ) : (
        <IconButton label="返回首页" onClick={() => send({ type: 'NAVIGATE', view: 'home' })}>
          <ChevronLeft />
        </IconButton>
      )}
      <div className="min-w-0 flex-1">
        <h1 className="font-semibold text-ink text-lead">{viewTitles[activeView]}</h1>
        <button
          type="button"
          onClick={() => send({ type: 'NAVIGATE', view: 'roster' })}
          className="flex items-center gap-1 text-ink-3 text-note hover:text-ink [&>svg]:size-3.5"
        >
          {CLASS_LABEL} · {TERM_LABEL}
          <ChevronDown />
        </button>
      </div>
      <StatusBadge>PREVIEW</StatusBadge>
    </header>
  );
}
