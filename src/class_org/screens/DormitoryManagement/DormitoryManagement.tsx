/*
 * Chooses between the dormitory view of the current class and a panel that says why there is none:
 * loading, failed or no class available. A current class comes first, so a failed refresh of the
 * class list leaves the dormitory on screen, where the error is reported instead.
 */
import { Button } from '#core/kit/Button.tsx';
import { PageShell } from '#core/kit/PageShell.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { messageOf } from '#core/request/errors.ts';
import { isOrdinaryClass, usePageClass } from '#roster/parts/use-page-class.ts';
import { ClassDormitory } from './ClassDormitory.tsx';

export default function DormitoryPage() {
  const page = usePageClass(isOrdinaryClass);
  const { load, currentClass } = page;
  // The key remounts everything when another class is chosen, so an open dialog, the edit mode or
  // a chosen room never carries over to it.
  if (currentClass) return <ClassDormitory key={currentClass.id} page={page} currentClass={currentClass} />;
  return (
    <PageShell title="宿舍管理" description="按宿舍安排班级学生。">
      {load.isFetching ? (
        <StatusPanel tone="loading" title="正在读取班级" description="请稍候。" />
      ) : load.isError ? (
        <StatusPanel
          tone="error"
          title="宿舍管理暂时无法读取"
          description={messageOf(load.error, '暂时无法读取班级列表')}
          action={
            <Button variant="secondary" onClick={() => load.refetch()}>
              重新加载
            </Button>
          }
        />
      ) : (
        <StatusPanel title="当前没有可用班级" description="请先创建行政班或获得班级名册权限。" />
      )}
    </PageShell>
  );
}
