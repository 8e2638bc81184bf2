/*
 * Loads one class through useCockpit and lays out its figures, its roster and either a side column
 * or, once a student is selected, the room for that student's panel. The whole tree stands inside
 * RecentHomework, so the dots, the legend and the failure message read one shared homework state.
 * Restoring and deleting take the same path: a row calls onRestore or onDelete, ask keeps the
 * student and shows the dialog, and onDone loads the class again.
 */
import { useState } from 'react';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { Later } from '#core/kit/Later.tsx';
import { CardSkeleton, ListSkeleton } from '#core/kit/Skeleton.tsx';
import { useDialogs } from '#core/kit/use-dialogs.ts';
import { lazy } from '#core/lazy.tsx';
import { ServiceErrorPanel } from '#core/request/ServiceErrorPanel.tsx';
import { useLatest } from '#core/use-latest.ts';
import type { CockpitStudentRow } from '../../../contract/roster-overview.ts';
import { RecentHomework } from './RecentHomework.tsx';
import { type EmptyClassProps, RosterSheet } from './RosterSheet.tsx';
import { SideColumn } from './SideColumn.tsx';
import { StatFigures } from './StatFigures.tsx';
import { useCockpit } from './use-cockpit.ts';

const StudentSidePanel = lazy(async () => (await import('../student/StudentSidePanel.tsx')).StudentSidePanel);
const RestoreStudentDialog = lazy(
  async () => (await import('../student/RestoreStudentDialog.tsx')).RestoreStudentDialog,
);
const DeleteStudentDialog = lazy(
  async () => (await import('../../../parts/DeleteStudentDialog.tsx')).DeleteStudentDialog,
);

/** One class at work: its figures, its students, and the student one looks at. */
export function ClassCockpit({
  classId,
  canManageMembers,
  ...emptyClass
}: EmptyClassProps & { classId: string; canManageMembers: boolean }) {
  const cockpit = useCockpit(classId, canManageMembers);
  // The opening count goes into each dialog's key, so a changed count mounts the dialog anew and
  // nothing typed or failed in an earlier opening is carried over.
  const { open, openings, show, close } = useDialogs<'restore' | 'delete'>();
  // The student the last dialog was opened for. It stays set after closing, so the dialog keeps
  // its student while its open prop turns false.
  const [archived, setArchived] = useState<CockpitStudentRow>();
  const { data: overview, error, isPlaceholderData, refetch } = cockpit.load;

  // In a guest preview the press ends here and no dialog opens. Otherwise the student is set along
  // with the dialog's name, as neither dialog is rendered without one.
  const ask = (dialog: 'restore' | 'delete', student: CockpitStudentRow) => {
    if (isGuestPreview()) return;
    setArchived(student);
    show(dialog);
  };
  // StudentRow is memoised and receives both handlers as props, so a new function on each render
  // would draw the whole table again.
  const onRestore = useLatest((student: CockpitStudentRow) => ask('restore', student));
  const onDelete = useLatest((student: CockpitStudentRow) => ask('delete', student));

  // Closes the side panel if it shows the student just restored or deleted. With another student
  // selected the panel stays and only the reload happens.
  function onDone() {
    if (cockpit.selected?.studentId === archived?.studentId) cockpit.deselect();
    refetch();
  }

  // Compact when earlier data is still there, since it then stands above the figures; with no data
  // it is all the screen shows.
  const failure = error && (
    <ServiceErrorPanel
      compact={overview !== undefined}
      error={error}
      fallbackMessage="班级运营驾驶舱暂时不可用。"
      onRetry={refetch}
    />
  );
  // Without data an error goes before the skeleton. A failed reload that still has its earlier
  // overview passes this line and keeps the roster in view.
  if (!overview) return failure || <CockpitSkeleton />;
  return (
    <RecentHomework classId={classId}>
      <section
        aria-label="班级运营驾驶舱"
        aria-busy={isPlaceholderData}
        className="@container transition-opacity delay-150 aria-busy:opacity-50"
      >
        <div className="flex items-start gap-6">
          <div className="flex min-w-0 flex-1 flex-col gap-4 max-md:gap-2">
            {failure}
            {/* Beside an open panel a small screen needs its height for the students. */}
            <div className={cockpit.selected && 'md:@max-xl:hidden'}>
              <StatFigures classId={classId} summary={overview.summary} filter={cockpit.filter} />
            </div>
            <RosterSheet cockpit={cockpit} overview={overview} actions={{ onRestore, onDelete }} {...emptyClass} />
          </div>
          {!cockpit.selected && <SideColumn classId={classId} todos={overview.todos} />}
        </div>
      </section>
      {/* Outside: older browsers would place what is fixed by the container and not by the window. */}
      <Later>
        <StudentSidePanel cockpit={cockpit} />
      </Later>
      {archived && openings.restore && (
        <RestoreStudentDialog
          key={`restore-${openings.restore}`}
          student={archived}
          classId={classId}
          open={open === 'restore'}
          onClose={close}
          onDone={onDone}
        />
      )}
      {archived && openings.delete && (
        <DeleteStudentDialog
          key={`delete-${openings.delete}`}
          student={archived}
          open={open === 'delete'}
          onClose={close}
          onDone={onDone}
        />
      )}
    </RecentHomework>
  );
}

function CockpitSkeleton() {
  return (
    <div role="status" aria-label="正在读取班级运营数据" className="flex flex-col gap-4">
      <div className="grid grid-cols-2 gap-4 lg:grid-cols-4">
        <CardSkeleton />
        <CardSkeleton />
        <CardSkeleton />
        <CardSkeleton />
      </div>
      <ListSkeleton rows={6} />
    </div>
  );
}
