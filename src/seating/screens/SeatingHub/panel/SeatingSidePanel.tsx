/*
 * Puts the panels beside the seating chart or in the settings dialog, depending on the view asked
 * for. Both views read the same draft: its mode decides between classroom and function room, and
 * viewingSaved takes away the parts that belong to an editable draft. In the settings the layout
 * panel leads on to the rules, and the proposals between them keep their height, so that the rules
 * do not jump up.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { Sheet } from '#core/kit/Sheet.tsx';
import { ClassroomLayoutPanel } from '../frame/ClassroomLayoutPanel.tsx';
import { FunctionalRoomDeskPanel } from '../functional-room/FunctionalRoomDeskPanel.tsx';
import { RULES_LABEL, SeatingRulesSection } from '../rules/SeatingRulesSection.tsx';
import { useSeatingView } from '../seating-view.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { CandidateList } from './CandidateList.tsx';
import { RotationAnalysis } from './RotationAnalysis.tsx';
import { SavedVersions } from './SavedVersions.tsx';

/** Rules and room in the dialog (`settings`), versions and plans beside the chart (`snapshots`). */
export function SeatingSidePanel({ view }: { view: 'settings' | 'snapshots' }) {
  return view === 'settings' ? <SettingsView /> : <SnapshotsView />;
}

function SettingsView() {
  const { draft } = useSeatingWorkbench();
  const { show } = useSeatingView();
  const isFunctionalRoom = draft.mode === 'function-room';

  function goToRules() {
    show({ openSection: 'rules' });
    // The timeout lets the current handler finish first, so that React can render the opened
    // section before it is looked up and scrolled to. The lookup goes by the aria-label, so the
    // section must carry RULES_LABEL. If it isn't found, nothing scrolls.
    setTimeout(() => document.querySelector(`[aria-label="${RULES_LABEL}"]`)?.scrollIntoView({ behavior: 'smooth' }));
  }

  return (
    <section aria-label="排座规则与布局面板" className="-mx-4">
      <RotationAnalysis className="px-4 py-3" />
      {isFunctionalRoom && <FunctionalRoomDeskPanel />}
      {draft.viewingSaved ? (
        !isFunctionalRoom && (
          <p className="px-4 text-small">当前为只读查看。请先点击“基于此版本编辑”，再调整布局与规则。</p>
        )
      ) : (
        <>
          {!isFunctionalRoom && <ClassroomLayoutPanel onNextStep={goToRules} />}
          <CandidatesInPlace />
          <SeatingRulesSection />
        </>
      )}
    </section>
  );
}

/** Proposals go with the first change of a rule. Their place stays: the switches below must not move under the finger. */
function CandidatesInPlace() {
  const { candidates } = useSeatingWorkbench().draft;
  // Taken once, on mount, and never updated. It tells proposals that have disappeared from a place
  // that had none to begin with, which gets no hint.
  const [hadSeveral] = useState(candidates.length > 1);
  const place = useRef<HTMLDivElement>(null);
  // Measures once, after the first layout and before the browser paints. A list 180px high leaves
  // a minimum of 180px when it vanishes, and a longer one can still grow. With no proposals at
  // first the place is hidden and the minimum is 0px.
  useLayoutEffect(() => {
    if (place.current) place.current.style.minHeight = `${place.current.offsetHeight}px`;
  }, []);
  return (
    <div ref={place} className="flex flex-col justify-center border-line border-t empty:hidden">
      <CandidateList />
      {hadSeveral && candidates.length < 2 && (
        <p className="px-4 text-center text-ink-3 text-small">生成座位预览后，这里会有新的候选方案。</p>
      )}
    </div>
  );
}

function SnapshotsView() {
  const { draft } = useSeatingWorkbench();
  return (
    <Sheet aria-label="座位快照面板" className="*:border-line *:border-t *:first:border-t-0">
      {/* Beside the chart one sees what they do to it. */}
      {draft.mode === 'function-room' && <FunctionalRoomDeskPanel />}
      {!draft.viewingSaved && <CandidateList />}
      <SavedVersions />
    </Sheet>
  );
}
