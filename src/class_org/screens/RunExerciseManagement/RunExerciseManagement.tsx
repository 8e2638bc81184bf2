/*
 * Entry page that settles which class is shown before any run exercise data is touched. With a
 * class it hands over to ClassRunExercise; without one it tells apart reading, failure and having
 * no class.
 */
import { Button } from '#core/kit/Button.tsx';
import { PageShell } from '#core/kit/PageShell.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { messageOf } from '#core/request/errors.ts';
import { isOrdinaryClass, usePageClass } from '#roster/parts/use-page-class.ts';
import { ClassRunExercise } from './ClassRunExercise.tsx';

export default function RunExercisePage() {
  const { load, classes, currentClass, openClass } = usePageClass(isOrdinaryClass);
  // Tested before the loading state, so a class already on screen is not replaced by a panel while
  // the list is read again.
  if (currentClass) {
    // The key remounts everything below for another class, so the chosen tab and half-made input
    // do not carry over.
    return (
      <ClassRunExercise key={currentClass.id} classes={classes} currentClass={currentClass} onClassChange={openClass} />
    );
  }
  return (
    <PageShell title="跑操管理" description="设置跑操安排与评分项，考勤请假默认带入点名。">
      {load.isFetching ? (
        <StatusPanel tone="loading" title="正在读取班级" description="读取班级后即可安排跑操。" />
      ) : load.isError ? (
        <StatusPanel
          compact
          tone="error"
          title="跑操管理暂时无法读取"
          description={messageOf(load.error, '暂时无法读取班级列表')}
          action={
            <Button variant="secondary" size="sm" onClick={() => load.refetch()}>
              重新读取
            </Button>
          }
        />
      ) : (
        <StatusPanel title="暂无可用班级" description="创建班级后即可使用跑操管理。" />
      )}
    </PageShell>
  );
}
