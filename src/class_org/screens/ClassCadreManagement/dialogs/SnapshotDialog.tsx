import { Dialog } from '#core/kit/Dialog.tsx';
import { Fact, Facts } from '#core/kit/Facts.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { getCadreAssignments, rolesOf } from '../../../model/cadre/cadre-store.ts';
import { nameOfStudent } from '../../../model/cadre/chart-layout.ts';
import { type CadreDialogProps, useCadreWorkspace } from '../workspace.ts';

/** Who held what in a former term. */
export function SnapshotDialog({ open, about: { name, assignments } }: CadreDialogProps<'snapshot'>) {
  const { close, studentNames, chart } = useCadreWorkspace();
  // Whoever has left the class since is still named by the history.
  const names = new Map([
    ...chart.store.history.map(({ studentId, studentName }) => [studentId, studentName] as const),
    ...studentNames,
  ]);
  // In the order of the chart; positions that it has no more come last.
  const held = [...new Set([...rolesOf(chart.store), ...Object.keys(assignments)])]
    .map((role) => ({ role, studentIds: getCadreAssignments(assignments, role) }))
    .filter(({ studentIds }) => studentIds.length > 0);
  return (
    <Dialog open={open} onClose={() => close('snapshot')} title={name} description="这一届的班干部任命。">
      {held.length > 0 ? (
        <Facts>
          {held.map(({ role, studentIds }) => (
            <Fact key={role} label={role}>
              {studentIds.map((id) => nameOfStudent(names, id)).join('、')}
            </Fact>
          ))}
        </Facts>
      ) : (
        <StatusPanel compact title="保存这份快照时没有任命" />
      )}
    </Dialog>
  );
}
