import { useEffect } from 'react';
import { useSearchParams } from 'react-router';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { Loaded, useLoad } from '#core/load.tsx';
import { useSelectedAccountId, useSelectedClassId } from '#core/request-context.ts';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import type { ClassRecord } from '#core/workspace-classes.ts';
import { readSeatingRuleMemory } from '../../../client/rule-memory.ts';
import { loadSeatingClassData } from '../../../client/seating-data.ts';
import { openSeatingDraft } from '../../../model/class-settings.ts';
import type { SeatingMode } from '../../../model/seating-draft.ts';
import type { SeatingStudent } from '../../../model/solver-records.ts';
import { SeatingChartFrame } from '../frame/SeatingChartFrame.tsx';
import { SeatingSidePanel } from '../panel/SeatingSidePanel.tsx';
import { SeatingViewProvider, useNewSeatingView } from '../seating-view.ts';
import { SeatingWorkbenchProvider, useNewSeatingWorkbench } from '../seating-workbench.ts';
import { useGeneration } from './use-generation.ts';

/** The seats of one class in one kind of room. */
export function SeatingPage({ mode }: { mode: SeatingMode }) {
  const [query] = useSearchParams();
  const accountId = useSelectedAccountId();
  const selectedClassId = useSelectedClassId();
  const { session, preview } = useSession();
  const ownerId = session && !preview ? sessionOwnerId(session) : null;
  const asked = query.get('classId') || selectedClassId || '';
  const load = useLoad(['seating', accountId, asked], (signal) => loadSeatingClassData(asked, signal));
  const view = useNewSeatingView();
  return (
    <SeatingViewProvider value={view}>
      <Loaded load={load} name="排座输入">
        {(data) =>
          data.kind === 'ready' ? (
            <ClassSeats
              key={`${data.selectedClass.id} ${mode} ${ownerId}`}
              currentClass={data.selectedClass}
              students={data.students}
              mode={mode}
              ownerId={ownerId}
            />
          ) : (
            <StatusPanel title={data.message} />
          )
        }
      </Loaded>
    </SeatingViewProvider>
  );
}

function ClassSeats({
  currentClass,
  students,
  mode,
  ownerId,
}: {
  currentClass: ClassRecord;
  students: SeatingStudent[];
  mode: SeatingMode;
  ownerId: string | null;
}) {
  const workbench = useNewSeatingWorkbench(currentClass, ownerId, () => {
    const memory = readSeatingRuleMemory(currentClass.id);
    return openSeatingDraft({ classId: currentClass.id, students, mode, memory });
  });
  return (
    <SeatingWorkbenchProvider value={workbench}>
      <Workbench />
    </SeatingWorkbenchProvider>
  );
}

function Workbench() {
  const { generate } = useGeneration();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the first plan, once
  useEffect(() => void generate(), []);
  return (
    <div className="grid gap-4 xl:grid-cols-[1fr_20rem]">
      <SeatingChartFrame />
      <SeatingSidePanel view="snapshots" />
    </div>
  );
}
