/*
 * Shows the teaching assignments of a term and lets a manager end an active one. The body picks
 * one of several states: first whether there is data at all, then whether the list is empty, and
 * only then the table, which draws just the rows in view. Data read earlier stays on screen when a
 * later read fails, with a warning above it. Ending a relation asks for a reason and passes it up
 * through the row to the parent, which makes the request.
 */
import { useMemo } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { ListSkeleton } from '#core/kit/Skeleton.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { Table } from '#core/kit/Table.tsx';
import { RowGap, useRowsInView } from '#core/kit/use-rows-in-view.tsx';
import { Yabao } from '#core/kit/Yabao.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import type { SchoolFoundationBundle } from '../../../client/school-foundation.ts';
import type { TeachingAssignment } from '../../../contract/teaching.ts';
import { SHORTEST_REASON } from '../../../contract/units.ts';
import { assignmentStates, teachingDutyLabels } from '../../../model/teaching-assignments.ts';

const ROW_HEIGHT = 44;
/**
 * Has to match the number of header cells below, as the gap rows are given it for their width.
 */
const COLUMNS = 6;

interface AssignmentListProps {
  bundle: SchoolFoundationBundle | undefined;
  assignments: TeachingAssignment[];
  termName: string | undefined;
  statusText: string;
  isLoading: boolean;
  loadError: string;
  canManage: boolean;
  onReload: () => void;
  /**
   * Must reject when the request fails: the button relies on that to report the failure and become
   * usable again.
   */
  onEnd: (assignment: TeachingAssignment, reason: string) => Promise<void>;
  /** Says above the list why one could not be ended. */
  say: (message: string) => void;
}

export function AssignmentList(props: AssignmentListProps) {
  const { termName = '当前授权范围', statusText } = props;
  return (
    <Sheet>
      <SheetHead title="当前教学任务" description={`${termName} · 关系结束后保留历史只读记录`}>
        <p role="status" className="text-ink-3 text-note">
          {statusText}
        </p>
      </SheetHead>
      <ListBody {...props} />
    </Sheet>
  );
}

/**
 * The order of the checks matters: an empty list means "nothing yet" only once a bundle is there
 * and no read has failed.
 */
function ListBody(props: AssignmentListProps) {
  const { bundle, assignments, isLoading, loadError, onReload } = props;
  const retry = (
    <Button variant="secondary" size="sm" onClick={onReload}>
      重新加载
    </Button>
  );
  const panel = { compact: true, className: 'mx-5 mb-5 max-md:mx-4' };
  if (!bundle) {
    // While a retry is running the old error gives way to the skeleton, so the reader sees that
    // something is happening.
    if (loadError && !isLoading) {
      return (
        <StatusPanel {...panel} tone="error" title="教学任务暂时无法读取" description={loadError} action={retry} />
      );
    }
    return (
      <div role="status" aria-label="正在读取教学任务" className="border-line border-t">
        <ListSkeleton rows={4} />
      </div>
    );
  }
  // The list is already narrowed by the parent, so this can be empty although the school has
  // assignments in other terms.
  if (assignments.length === 0) {
    if (loadError) {
      const description = `${loadError}。当前没有可继续展示的缓存数据。`;
      return <StatusPanel {...panel} tone="error" title="教学任务刷新失败" description={description} action={retry} />;
    }
    return (
      <StatusPanel
        {...panel}
        title="当前学期还没有教学任务"
        description="创建任教关系后，教师才会获得对应班级和学科的工作范围。"
        illustration={
          <span role="img" aria-label="暂无教学任务">
            <Yabao mood="sleep" />
          </span>
        }
      />
    );
  }
  return (
    <>
      {loadError && (
        <p role="alert" className="border-line border-t bg-warn-soft px-5 py-2.5 text-small text-warn max-md:px-4">
          ⚠️ {loadError}，当前继续显示上次成功读取的数据。
        </p>
      )}
      <AssignmentTable {...props} bundle={bundle} />
    </>
  );
}

/** After some terms a school has thousands of relations. */
function AssignmentTable({
  bundle: { classes },
  assignments,
  canManage,
  onEnd,
  say,
}: AssignmentListProps & { bundle: SchoolFoundationBundle }) {
  // Keeps a long list cheap: 1,000 rows of 44 would be 44,000 high, but only the rows named by
  // indexes are drawn, and a gap row above and below stands for the rest. Since the header counts
  // as row 1, the assignment at index 0 is announced as row 2, and the total is one more than the
  // number of assignments.
  const { attachScroller, measure, indexes, above, below } = useRowsInView(assignments.length, ROW_HEIGHT);
  // Looked up once per drawn row, and rows are redrawn while scrolling; the map saves searching
  // the class list each time and is rebuilt only when that list changes.
  const classNames = useMemo(() => new Map(classes.map(({ id, name }) => [id, name])), [classes]);

  return (
    <div ref={attachScroller} className="max-h-[70vh] overflow-y-auto border-line border-t [--top-bar:0px]">
      <Table aria-rowcount={assignments.length + 1}>
        <thead>
          <tr>
            <th>课程 / 学科</th>
            <th className="max-md:hidden">班级或范围</th>
            <th className="max-md:hidden">任课教师</th>
            <th className="max-md:hidden">任务类型</th>
            <th>状态</th>
            <th className="print:hidden">操作</th>
          </tr>
        </thead>
        <tbody>
          <RowGap height={above} columns={COLUMNS} />
          {indexes.map((index) => {
            const assignment = assignments[index];
            // An index past the end of the list gives undefined, and taking fields from that would
            // throw.
            if (!assignment) return null;
            const { id, subjectId, subjectName, classId, teacherName, duty, status } = assignment;
            // The class may not be among those this account was given, in which case a general
            // wording takes the place of its name.
            const className = classNames.get(classId) ?? '当前授权班级';
            const teacher = teacherName || '当前教师';
            const { label, tone } = assignmentStates[status];
            return (
              <tr key={id} ref={measure} data-index={index} aria-rowindex={index + 2}>
                <th scope="row" className="max-md:py-2!">
                  {subjectId ? (subjectName ?? '未命名学科') : '班主任关系'}
                  <span className="block font-normal text-note md:hidden">
                    {className} · {teacher} · {teachingDutyLabels[duty]}
                  </span>
                </th>
                <td className="max-md:hidden">{className}</td>
                <td className="max-md:hidden">{teacher}</td>
                <td className="max-md:hidden">{teachingDutyLabels[duty]}</td>
                <td>
                  <StatusBadge tone={tone}>{label}</StatusBadge>
                </td>
                <td className="whitespace-nowrap">
                  {status === 'ACTIVE' && canManage ? (
                    <EndButton
                      label={`结束关系：${className} ${teacher}`}
                      onEnd={(reason) => onEnd(assignment, reason)}
                      say={say}
                    />
                  ) : (
                    <span className="text-ink-3 text-note">只读</span>
                  )}
                </td>
              </tr>
            );
          })}
          <RowGap height={below} columns={COLUMNS} />
        </tbody>
      </Table>
    </div>
  );
}

function EndButton({
  label,
  onEnd,
  say,
}: {
  label: string;
  onEnd: (reason: string) => Promise<void>;
  say: (message: string) => void;
}) {
  // Each row has its own saver, so ending one relation disables that button and leaves the others
  // usable.
  const { isSaving, save } = useSaving({ say });

  function end() {
    // Cancelling the prompt gives null, which becomes an empty text here and so takes the same way
    // out as a reason that is too short.
    const reason = window.prompt('请输入结束任教关系的原因：', '教学安排调整')?.trim() ?? '';
    if (reason.length < SHORTEST_REASON) return;
    // Removes the message of an earlier attempt before the new one starts.
    say('');
    // A rejection from onEnd ends up in say, and so above the list and not in the row.
    void save(() => onEnd(reason), '任教关系更新失败，请稍后重试');
  }

  return (
    <Button variant="ghost" size="sm" className="-ml-2.5" disabled={isSaving} aria-label={label} onClick={end}>
      {isSaving ? '处理中…' : '结束关系'}
    </Button>
  );
}
