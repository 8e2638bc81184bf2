/*
 * Shows one submission of the viewer with its files and the actions its status allows. Drafts and
 * returned ones can be edited, given files and submitted; waiting ones can be withdrawn and
 * published ones recommended. A returned submission is first made a draft again by reopen, which
 * both attach and submit run before their own step. The writes are shared, so all the buttons are
 * disabled while one runs.
 */
import { X } from 'lucide-react';
import { useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { StatusBadge, type StatusBadgeTone, Tag } from '#core/kit/StatusBadge.tsx';
import {
  deleteCircleResourceFile,
  submitCircleResource,
  updateCircleResource,
  withdrawCircleResource,
} from '../../../../client/circle-resources.ts';
import type { CircleResource, CircleResourceStatus } from '../../../../contract/circle-resources.ts';
import { categoryLabels, resourceStatusLabels } from '../../../../model/resource-texts.ts';
import { FileLine } from '../FileLine.tsx';
import type { Uploads } from '../use-uploads.ts';
import type { Writes } from '../use-writes.ts';
import { FilesButton } from './FilesButton.tsx';
import { PublicRecommendationDialog } from './PublicRecommendationDialog.tsx';
import { ResourceEditor } from './ResourceEditor.tsx';

/**
 * The Record type makes the compiler ask for a tone whenever a status is added.
 */
const tones: Record<CircleResourceStatus, StatusBadgeTone> = {
  DRAFT: 'warning',
  PENDING_REVIEW: 'info',
  PUBLISHED: 'success',
  REJECTED: 'danger',
  WITHDRAWN: 'muted',
  REMOVED: 'muted',
};

/**
 * Has to be confirmed at each submission, also when a returned one is handed in again.
 */
const PRIVACY_QUESTION =
  '请确认：附件不含学生姓名、学号、成绩、联系方式或其他可识别个人身份的信息；你有权在本校圈内分享这些资料。确认后将提交管理员审核。';

/** What somebody has handed in, and what she can do with it now. */
export function OwnResource({
  circleId,
  resource,
  uploads,
  writes,
}: {
  circleId: string;
  resource: CircleResource;
  uploads: Uploads;
  writes: Writes;
}) {
  const [isEditing, setEditing] = useState(false);
  const [isRecommending, setRecommending] = useState(false);
  const { id, title, category, status, files, moderationReason } = resource;
  // Decides whether files can be removed or added, texts edited and the submission handed in.
  const isOpen = status === 'DRAFT' || status === 'REJECTED';
  // Submitting needs at least one file that is READY; files in other states do not count.
  const isReady = files.some((file) => file.status === 'READY');
  const { isBusy } = writes;

  /** A returned one takes no changes until it is a draft again. Its texts may be newer than those shown here. */
  const reopen = async () => {
    // The empty object carries no texts, so what the server holds is not overwritten with the
    // older values on this page. For a draft nothing is sent.
    if (status === 'REJECTED') await updateCircleResource(circleId, id, {});
  };

  // Reopens and uploads as two separate writes, so each failure gets its own message.
  async function attach(chosen: File[]) {
    // An empty choice is dropped first, so that it does not turn a returned submission into a
    // draft. If reopening fails, no upload starts.
    if (chosen.length === 0 || !(await writes.work(reopen, { failed: '重新打开投稿失败' }))) return;
    // The result is not looked at: some files may have arrived before a failure, so the lists are
    // read again in any case.
    await writes.work(() => uploads.uploadAll(id, chosen), {
      done: '附件已上传',
      failed: '附件上传失败；请刷新“我的投稿”确认状态后重试',
    });
    void writes.reload();
  }

  // Asks for the privacy confirmation, then hands the submission in for review.
  async function submit() {
    if (!window.confirm(PRIVACY_QUESTION)) return;
    // Both calls form one write. Reopening has to come first, and if it throws, nothing is
    // submitted.
    const steps = async () => {
      await reopen();
      await submitCircleResource(circleId, id);
    };
    const texts = { done: '已提交审核，通过后会对本圈成员开放', failed: '提交失败' };
    // Only success leads to a reload here; a failure just shows its message.
    if (await writes.work(steps, texts)) void writes.reload();
  }

  // Offered only while the submission is waiting for review.
  const withdraw = () =>
    writes.change(() => withdrawCircleResource(circleId, id), { done: '投稿已撤回', failed: '撤回失败' });
  // Offered only for READY files of an open submission; success brings no message of its own.
  const removeFile = (fileId: string) =>
    writes.change(() => deleteCircleResourceFile(circleId, id, fileId), { failed: '移除附件失败' });

  // The editor also depends on isOpen, so it goes when the status moves on, even with isEditing
  // still true. The recommendation dialog is mounted afresh each time it is opened, so it starts
  // with an empty draft and reads its state again.
  return (
    <li className="px-5 py-4 max-md:px-4">
      <h3 className="flex flex-wrap items-center gap-2 font-semibold text-ink text-lead">
        <span className="wrap-anywhere">{title}</span>
        <StatusBadge tone={tones[status]}>{resourceStatusLabels[status]}</StatusBadge>
        <Tag>{categoryLabels[category]}</Tag>
      </h3>
      {moderationReason && <p className="mt-1 text-warn wrap-anywhere">审核意见：{moderationReason}</p>}
      <ul className="mt-1">
        {files.map((file) => (
          <FileLine key={file.id} file={file}>
            {isOpen && file.status === 'READY' && (
              <IconButton
                once
                size="icon-sm"
                label={`移除附件${file.name}`}
                disabled={isBusy}
                onClick={() => removeFile(file.id)}
              >
                <X />
              </IconButton>
            )}
          </FileLine>
        ))}
      </ul>
      <div className="mt-2 flex flex-wrap gap-2 empty:hidden">
        {isOpen && (
          <>
            <Button variant="secondary" size="sm" disabled={isBusy} onClick={() => setEditing(true)}>
              编辑草稿
            </Button>
            <FilesButton size="sm" disabled={isBusy} onFiles={attach}>
              补充附件
            </FilesButton>
            <Button variant="secondary" size="sm" disabled={isBusy || !isReady} onClick={submit}>
              提交审核
            </Button>
          </>
        )}
        {status === 'PENDING_REVIEW' && (
          <Button variant="secondary" size="sm" disabled={isBusy} onClick={withdraw}>
            撤回投稿
          </Button>
        )}
        {status === 'PUBLISHED' && (
          <Button variant="secondary" size="sm" disabled={isBusy} onClick={() => setRecommending(true)}>
            推荐到公开中心
          </Button>
        )}
      </div>
      {isOpen && isEditing && (
        <ResourceEditor circleId={circleId} resource={resource} writes={writes} onClose={() => setEditing(false)} />
      )}
      {isRecommending && (
        <PublicRecommendationDialog
          open
          circleId={circleId}
          resource={resource}
          onClose={() => setRecommending(false)}
        />
      )}
    </li>
  );
}
