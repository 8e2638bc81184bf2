/*
 * Loads the class, its students and the rights of the teacher, then sets up the state that the
 * seating screen shares. SeatingPage shows LoadState until the data is ready. After that it
 * provides the view, and ClassSeats below it provides the workbench. The view lives above the
 * keyed ClassSeats and so outlasts a change of class, while the workbench is built anew.
 */
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { Button } from '#core/kit/Button.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { hasStatus, messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSelectedAccountId } from '#core/request/request-context.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { usePageClass } from '#roster/parts/use-page-class.ts';
import { loadSeatingClassData, type SeatingLoadResult } from '../../../client/seating-data.ts';
import type { SeatingMode } from '../../../model/seating-draft.ts';
import type { SeatingStudent } from '../../../model/solver-records.ts';
import { SeatingViewProvider, useNewSeatingView } from '../seating-view.ts';
import { SeatingWorkbenchProvider, useNewSeatingWorkbench } from '../seating-workbench.ts';
import { openClass } from './open-class.ts';
import { SeatingWorkArea } from './SeatingWorkArea.tsx';

/** The seats of one class in one kind of room. */
export function SeatingPage({ mode }: { mode: SeatingMode }) {
  const accountId = useSelectedAccountId();
  const { session } = useSession();
  // Null without a session and in a demo build. It is also part of the key below, so signing in as
  // someone else remounts the seats.
  const ownerId = session && !isDemoBuild ? sessionOwnerId(session) : null;
  const { load: classes, currentClass } = usePageClass();
  const classId = currentClass?.id ?? '';
  // Waits for the class list, because until then an empty classId doesn't mean that there is no
  // class. Account and class are in the key, so changing either one loads again.
  const load = useLoad(
    ['seating', accountId, classId],
    (signal) => loadSeatingClassData(classId, signal),
    !classes.isPending,
  );
  // Must stand before the early return, as hooks have to run in the same order while loading and
  // after.
  const view = useNewSeatingView();

  if (load.data?.kind !== 'ready') return <LoadState load={load} />;
  const { selectedClass, classContext, students } = load.data;
  const { allowedActions } = classContext.space.authorization;
  return (
    <SeatingViewProvider value={view}>
      {/* Another class, room or teacher begins anew. */}
      <ClassSeats
        key={`${selectedClass.id} ${mode} ${ownerId}`}
        currentClass={selectedClass}
        students={students}
        mode={mode}
        ownerId={ownerId}
        mayApply={isGuestPreview() || allowedActions.includes('MEMBER_MANAGE')}
      />
    </SeatingViewProvider>
  );
}

const EMPTY_TITLES = { 'no-classes': '还没有可排座的班级', 'no-students': '还没有可排座的学生' };

/**
 * Goes through the cases in order: an empty class, a missing right, still waiting, then any other
 * error. Only the last offers a retry, since asking again doesn't grant a right.
 */
function LoadState({ load }: { load: ReturnType<typeof useLoad<SeatingLoadResult>> }) {
  const { data, error } = load;
  if (data?.kind === 'empty') return <StatusPanel title={EMPTY_TITLES[data.reason]} description={data.message} />;
  if (hasStatus(error, 403)) {
    return <StatusPanel tone="permission" title="当前工作身份无权查看" description={error.message} />;
  }
  // Reached with neither an empty result nor an error, which means that the data is still on its
  // way.
  if (!error) {
    return (
      <StatusPanel
        tone="loading"
        title="正在准备排座输入"
        description="布局、学生集合和约束读取完成后会自动生成预览。"
      />
    );
  }
  return (
    <StatusPanel
      tone="error"
      title="排座预览暂时不可用"
      description={messageOf(error, '暂时无法读取真实学生名册。')}
      action={
        <Button variant="secondary" onClick={() => void load.refetch()}>
          重试
        </Button>
      }
    />
  );
}

interface ClassSeatsProps {
  currentClass: ClassRecord;
  students: SeatingStudent[];
  mode: SeatingMode;
  ownerId: string | null;
  mayApply: boolean;
}

/**
 * The rest object whose holds currentClass, ownerId and mayApply, and goes to the workbench as one
 * piece.
 */
function ClassSeats({ students, mode, ...whose }: ClassSeatsProps) {
  // The class is opened through a function, so the workbench decides when to call it. A change of
  // mode needs no handling here, because the key on ClassSeats mounts a new one.
  const workbench = useNewSeatingWorkbench(whose, () => openClass(whose.currentClass.id, students, mode));
  return (
    <SeatingWorkbenchProvider value={workbench}>
      <SeatingWorkArea />
    </SeatingWorkbenchProvider>
  );
}
