/*
 * Runs the countdown for the class named in the address, or else the selected one. With neither,
 * the id is empty: the clock still works, but the grove can't be started.
 */
import { useSearchParams } from 'react-router';
import { PageShell } from '#core/kit/PageShell.tsx';
import { useSelectedClassId } from '#core/request/request-context.ts';
import { ClassroomTimerPanel } from './ClassroomTimerPanel.tsx';

export default function ClassroomTimer() {
  const [query] = useSearchParams();
  const selectedClassId = useSelectedClassId();
  return (
    <PageShell title="课堂计时" description="独立运行课堂计时，为讨论、练习和展示设定专注时段。">
      <ClassroomTimerPanel classId={query.get('classId') ?? selectedClassId ?? ''} />
    </PageShell>
  );
}
