/*
 * Keeps an opened class in step with the service through two effects. The first starts a preview,
 * then reads the current plan and the account's snapshots side by side, each going into the draft
 * when it arrives. The second turns the draft's snapshots into seating history for the solver and,
 * where nothing has been touched, computes again.
 */
import { useEffect, useMemo } from 'react';
import { desktopScopeToken, writeDesktopCache } from '#core/desktop/desktop.ts';
import { isAbortError, messageOf } from '#core/request/errors.ts';
import { getSeatingPlan } from '#roster/client/seating-plan.ts';
import { loadAccountSnapshots } from '../../../client/seat-snapshots.ts';
import { planNotRead, planRead } from '../../../model/plan-steps.ts';
import { historyFromSnapshots } from '../../../model/seat-snapshots.ts';
import { withUpdatedHistory } from '../../../model/solver-input.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { useGeneration } from './use-generation.ts';

/** Reads what the service has of the class's plans, while the first preview is worked out from what is known here. */
export function useClassRecords(): void {
  const { currentClass, ownerId, draft, latest, take } = useSeatingWorkbench();
  const { run } = useGeneration();
  const classId = currentClass.id;

  useEffect(() => {
    // One controller covers both reads. Leaving the class aborts it, and each result checks the
    // signal again before it goes into the draft.
    const leaving = new AbortController();
    const { signal } = leaving;
    void run();
    readPlan().catch((error) => {
      if (signal.aborted || isAbortError(error)) return;
      take(planNotRead(messageOf(error, '暂时无法读取当前座位方案。'), error.status));
    });
    if (ownerId) void readSnapshots(ownerId);
    return () => leaving.abort();

    async function readPlan() {
      const offlineScope = desktopScopeToken(classId);
      const record = await getSeatingPlan(classId, signal);
      const studentLabels = latest().input.students.map(({ id, displayName }) => ({ id, fullName: displayName }));
      writeDesktopCache('seating', { ...record, studentLabels }, offlineScope);
      if (!signal.aborted) take(planRead(record));
    }

    async function readSnapshots(owner: string) {
      // Compared by reference after the request: a different array means that the snapshots
      // changed meanwhile, and the loaded list is then dropped.
      const before = latest().snapshots;
      const snapshots = await loadAccountSnapshots(owner, classId, { signal });
      // Whoever has saved meanwhile sees the others when she opens the page again.
      if (snapshots && !signal.aborted && latest().snapshots === before) take((present) => ({ ...present, snapshots }));
    }
  }, [classId, ownerId, run, latest, take]);

  const { snapshots, input, progress, viewingSaved } = draft;
  const history = useMemo(() => historyFromSnapshots(snapshots), [snapshots]);
  useEffect(() => {
    if (viewingSaved || progress || snapshots.length === 0) return;
    const updated = withUpdatedHistory(input, history);
    // This ends the cycle: taking the updated input runs the effect again, and then there must be
    // nothing left to update.
    if (!updated) return;
    take((present) => ({ ...present, input: updated }));
    const { touched, candidates } = latest();
    // A touched draft gets the new history but keeps its arrangement. Otherwise as many candidates
    // are computed as were there: 3 again for 3, and 1 for none.
    if (!touched) void run(Math.max(1, candidates.length));
  }, [snapshots, history, input, progress, viewingSaved, run, latest, take]);
}
