/*
 * Shows a manager the submissions waiting for approval and the open reports, and carries out the
 * decision on each. Approving and rejecting go through writes.work and ask for a reload after
 * success, while the two report actions go through writes.change. The reasons typed for rejections
 * are kept here by resource id, and PendingResource only displays and edits them. The reuse
 * figures stand above both lists.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge, Tag } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { toastError } from '#core/toasts.tsx';
import {
  approveCircleResource,
  circleResourceFileUrl,
  rejectCircleResource,
  resolveCircleResourceReport,
  takeDownCircleResource,
} from '../../../../client/circle-resources.ts';
import {
  type CircleResource,
  type CircleResourceReport,
  resourceLimits,
} from '../../../../contract/circle-resources.ts';
import { categoryLabels, reportReasonLabels } from '../../../../model/resource-texts.ts';
import { FileLine } from '../FileLine.tsx';
import type { ResourceLists } from '../use-resource-lists.ts';
import type { Writes } from '../use-writes.ts';
import { ReuseFigures } from './ReuseFigures.tsx';

/**
 * Asked only when the manager is also the author of the submission.
 */
const OWN_QUESTION =
  '这是你本人提交的资源。请进行第二次确认：你已核对内容、授权和隐私风险，并承担本次管理员自审责任。继续发布并记录自审审计信息？';

const actionRow = 'flex gap-2 max-md:w-full max-md:*:flex-1';

/** 审核与举报: what waits for a manager. */
export function ModerationTab({
  circleId,
  userId,
  lists: { queue },
  writes,
  isShown,
}: {
  circleId: string;
  /**
   * May be empty, in which case no submission counts as the viewer's own.
   */
  userId: string;
  lists: ResourceLists;
  writes: Writes;
  /**
   * The tab stays mounted while hidden; this keeps the reuse figures from being mounted, and so
   * loaded, before somebody looks at them.
   */
  isShown: boolean;
}) {
  /** By resource; they outlast each new reading. */
  const [reasons, setReasons] = useState<Record<string, string>>({});
  // Must stay below useState, because hooks have to run in the same order on each render. Past
  // this line the queue is present.
  if (!queue) return <StatusPanel tone="loading" title="加载中…" className="max-md:mx-4" />;

  // Publishes a submission. For the manager's own one it first asks for a second confirmation and
  // then tells the server so through the last argument.
  async function approve({ id, author }: CircleResource) {
    // Without the check for '' an empty viewer id could match an empty author id.
    const isOwn = userId !== '' && author.userId === userId;
    // Declining ends here, before anything is sent.
    if (isOwn && !window.confirm(OWN_QUESTION)) return;
    const done = isOwn ? '已发布，管理员自审已留痕' : '审核通过，资源已发布';
    const isDone = await writes.work(() => approveCircleResource(circleId, id, isOwn), { done, failed: '审核失败' });
    // After a failure the lists are left as they are and the entry can be tried again.
    if (isDone) void writes.reload();
  }

  // Sends a submission back with the reason typed beside it.
  async function reject({ id }: CircleResource) {
    // Nothing typed yet gives undefined and blanks alone give '', so both are turned away below
    // without a request.
    const reason = reasons[id]?.trim();
    if (!reason) {
      toastError('请填写退回原因，帮助投稿人修改');
      return;
    }
    const texts = { done: '已退回并通知投稿人查看原因', failed: '退回失败' };
    // Returning before the reason is cleared keeps the text for another try.
    if (!(await writes.work(() => rejectCircleResource(circleId, id, reason), texts))) return;
    // Starts from the latest state, so reasons typed for other submissions while the request ran
    // are not lost.
    setReasons((present) => ({ ...present, [id]: '' }));
    void writes.reload();
  }

  // Closes the report and leaves the resource alone; no success text is given.
  const resolve = ({ id }: CircleResourceReport) =>
    writes.change(() => resolveCircleResourceReport(circleId, id), { failed: '处理失败' });

  // Removes the reported resource and closes the report in one write.
  function takeDown({ id, resourceId }: CircleResourceReport) {
    // Cancelling the prompt gives null and blanks give '' after trimming; either one stops the
    // removal.
    const reason = window.prompt('请填写下架原因')?.trim();
    if (!reason) return;
    // The order matters: if taking down throws, the report is not resolved and stays in the queue.
    // Both calls share one pair of messages. Note the two ids: the resource's for the first call,
    // the report's for the second.
    const steps = async () => {
      await takeDownCircleResource(circleId, resourceId, reason);
      await resolveCircleResourceReport(circleId, id);
    };
    void writes.change(steps, { done: '资源已下架，附件进入延迟清理', failed: '下架失败' });
  }

  // A count of 0 is turned into undefined, so an empty list shows its sentence and no number in
  // the heading.
  return (
    <div className="flex flex-col gap-4 max-md:gap-2">
      {isShown && <ReuseFigures circleId={circleId} />}
      <Sheet>
        <SheetHead title="待审核投稿" count={queue.items.length || undefined} />
        {queue.items.length === 0 && <SheetPart className="text-ink-2">当前没有待审核投稿。</SheetPart>}
        {queue.items.map((resource) => (
          <PendingResource
            key={resource.id}
            circleId={circleId}
            resource={resource}
            reason={reasons[resource.id] ?? ''}
            onReason={(reason) => setReasons((present) => ({ ...present, [resource.id]: reason }))}
            disabled={writes.isBusy}
            onApprove={() => approve(resource)}
            onReject={() => reject(resource)}
          />
        ))}
      </Sheet>
      <Sheet>
        <SheetHead title="资源举报" count={queue.reports.length || undefined} />
        {queue.reports.length === 0 && <SheetPart className="text-ink-2">当前没有待处理举报。</SheetPart>}
        {queue.reports.map((report) => (
          <SheetPart key={report.id} className="flex flex-wrap items-center gap-x-3 gap-y-2">
            <div className="min-w-0 flex-1 basis-60">
              <h3 className="flex flex-wrap items-center gap-2 font-semibold text-ink">
                <span className="wrap-anywhere">{report.resourceTitle}</span>
                <StatusBadge tone="danger">{reportReasonLabels[report.reason]?.short}</StatusBadge>
              </h3>
              <p className="whitespace-pre-line wrap-anywhere">{report.description || '未补充说明'}</p>
            </div>
            <div className={actionRow}>
              <Button variant="secondary" size="sm" disabled={writes.isBusy} onClick={() => resolve(report)}>
                标记已处理
              </Button>
              <Button variant="danger" size="sm" disabled={writes.isBusy} onClick={() => takeDown(report)}>
                下架资源
              </Button>
            </div>
          </SheetPart>
        ))}
      </Sheet>
    </div>
  );
}

/**
 * One waiting submission with its files, a reason field and the two decisions. It has no state of
 * its own: the parent holds the reason, and the same disabled flag blocks both buttons during a
 * write. Only files with status READY are listed, so a file in another state is not offered for
 * checking.
 */
function PendingResource({
  circleId,
  resource: { id, title, category, author, submittedAt, description, files },
  reason,
  onReason,
  disabled,
  onApprove,
  onReject,
}: {
  circleId: string;
  resource: CircleResource;
  /**
   * The text as typed; trimming happens when the rejection is sent.
   */
  reason: string;
  onReason: (reason: string) => void;
  disabled: boolean;
  onApprove: () => void;
  onReject: () => void;
}) {
  // Written in Chinese format in the browser's own time zone; a submission without a time shows a
  // dash.
  const time = submittedAt ? new Date(submittedAt).toLocaleString('zh-CN') : '—';
  return (
    <SheetPart>
      <h3 className="flex flex-wrap items-center gap-2 font-semibold text-ink text-lead">
        <span className="wrap-anywhere">{title}</span>
        <Tag>{categoryLabels[category]}</Tag>
      </h3>
      <p className="text-ink-3 text-note">
        {author.displayName} · 提交于 {time}
      </p>
      {description && <p className="mt-1 whitespace-pre-line wrap-anywhere">{description}</p>}
      <ul className="mt-1">
        {files
          .filter(({ status }) => status === 'READY')
          .map((file) => (
            <FileLine key={file.id} file={file} href={circleResourceFileUrl(circleId, id, file.id, true)} />
          ))}
      </ul>
      <div className="mt-2 flex flex-wrap gap-2">
        <TextInput
          aria-label={`退回原因：${title}`}
          placeholder="退回原因（拒绝前必填）"
          maxLength={resourceLimits.reason}
          value={reason}
          onChange={(event) => onReason(event.target.value)}
          className="flex-1 basis-60"
        />
        <div className={actionRow}>
          <Button variant="secondary" disabled={disabled} onClick={onReject}>
            退回修改
          </Button>
          <Button once disabled={disabled} onClick={onApprove}>
            通过并发布
          </Button>
        </div>
      </div>
    </SheetPart>
  );
}
