/*
 * Loads the service-task figures of one class and sets four of them out as a sheet of facts. The
 * class id is part of the load's key, so another class gets an entry of its own.
 */
import { fetchServiceTaskStats } from '#class_org/client/service-tasks.ts';
import { Fact, Facts } from '#core/kit/Facts.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { useLoad } from '#core/request/load.tsx';

/** How much the class does for each other. Where that can't be read, nothing stands here. */
export function ServiceTaskSummary({ classId }: { classId: string }) {
  const { data: stats } = useLoad(['growth', 'service-tasks', classId], (signal) =>
    fetchServiceTaskStats(classId, signal),
  );
  // Loading and failure both end here, so this summary shows neither a skeleton nor an error.
  if (!stats) return null;
  return (
    <Sheet aria-label="我为人人参与摘要">
      <SheetHead title="我为人人参与" count="行为统计摘要" />
      <SheetPart>
        <Facts>
          <Fact label="已发布小事">{stats.publishedTasks}</Fact>
          <Fact label="已认领">{stats.claimedTasks}</Fact>
          <Fact label="待核验分包">{stats.submittedSubtasks}</Fact>
          <Fact label="已通过分包">{stats.approvedSubtasks}</Fact>
        </Facts>
      </SheetPart>
    </Sheet>
  );
}
