/*
 * Lets an author offer a copy of one document to the public and withdraw that permission later. On
 * opening it reads whether a recommendation exists: without one it shows a form, otherwise the
 * state of the record. Creating and withdrawing both return the new record, which replaces the old
 * one and so switches the view without another read.
 */
import { useEffect, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { useClosing } from '#core/page/use-closing.ts';
import { isAbortError, messageOf } from '#core/request/errors.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { toastError, toastSuccess } from '#core/toasts.tsx';
import {
  createPublicRecommendation,
  getPublicRecommendation,
  withdrawPublicRecommendation,
} from '../../../../client/circle-resources.ts';
import type { CircleResource, PublicRecommendation } from '../../../../contract/circle-resources.ts';
import { isBegun, isComplete, newRecommendation, toFields } from '../../../../model/recommendation-draft.ts';
import { RecommendationForm } from './RecommendationForm.tsx';

/** The author offers one document to everybody, and may take that back. */
export function PublicRecommendationDialog({
  circleId,
  resource,
  open,
  onClose,
}: {
  circleId: string;
  resource: CircleResource;
  open: boolean;
  onClose: () => void;
}) {
  // Null stands for both "not read yet" and "none found"; isReading tells them apart.
  const [record, setRecord] = useState<PublicRecommendation | null>(null);
  // Starts true so that the form does not flash up before the first answer.
  const [isReading, setReading] = useState(true);
  const { isSaving, save } = useSaving({ say: toastError });
  const [draft, setDraft] = useState(newRecommendation);
  // The first argument is true only for a begun draft without a record; once a record exists there
  // is nothing unsent to lose.
  const close = useClosing(!record && isBegun(draft), onClose);

  // Runs again when the circle or the resource changes, and first drops the old record so that it
  // is not shown for the new resource.
  useEffect(() => {
    const leaving = new AbortController();
    setReading(true);
    setRecord(null);
    getPublicRecommendation(circleId, resource.id, leaving.signal)
      .then((found) => !leaving.signal.aborted && setRecord(found))
      .catch((error) => !isAbortError(error) && toastError(messageOf(error, '推荐状态读取失败')))
      .finally(() => !leaving.signal.aborted && setReading(false));
    // Aborts the read on unmounting or a change. The handlers above check the signal, so a late
    // answer neither sets the record nor ends the newer reading.
    return () => leaving.abort();
  }, [circleId, resource.id]);

  // Runs one write and keeps its answer as the record. If steps throws, the record and the draft
  // stay as they were.
  const write = (steps: () => Promise<PublicRecommendation>, done: string, failed: string) =>
    save(async () => {
      // Comes before the toast, and is skipped with it when the request fails.
      setRecord(await steps());
      toastSuccess(done);
    }, failed);

  // Sends the draft to create the recommendation.
  function submit() {
    // The dialog hands over its submit whatever it displays, so this repeats the conditions of the
    // button: nothing during reading, nothing once a record exists, nothing while the draft is
    // incomplete.
    if (record || isReading || !isComplete(draft)) return;
    void write(
      () => createPublicRecommendation(circleId, resource.id, toFields(draft)),
      '已生成独立候选副本，平台整理并审核后才会公开',
      '公开推荐失败',
    );
  }

  // Takes the record as an argument, so its id is known to exist. The returned record then decides
  // which text is shown.
  const withdraw = ({ id }: PublicRecommendation) =>
    void write(
      () => withdrawPublicRecommendation(circleId, resource.id, id),
      '公开授权已撤回，公开副本将停止交付',
      '撤回失败',
    );

  // The body follows the state: a reading note, the form, or one of three views for RESERVED,
  // WITHDRAWN and READY. Only READY offers the withdrawal, and the link to the public page appears
  // only with a publicSlug, which is encoded to fit into one path segment.
  return (
    <Dialog
      open={open}
      title="推荐到公开资源中心"
      description="只复制你选中的一份 PDF、DOCX 或 XLSX 文档。原校内资源及成员权限保持不变；公开副本还需平台检查权利、隐私、预览并审核。"
      busy={isSaving}
      onClose={close}
      onSubmit={submit}
      footer={
        !isReading &&
        !record && (
          <Button type="submit" disabled={!isComplete(draft)} loading={isSaving} loadingText="正在安全检查并复制…">
            提交公开候选副本
          </Button>
        )
      }
    >
      {isReading && <p role="status">正在读取推荐状态…</p>}
      {!isReading && !record && <RecommendationForm resource={resource} draft={draft} onChange={setDraft} />}
      {record?.status === 'RESERVED' && <p>正在处理上次提交，请稍后刷新状态。</p>}
      {record?.status === 'WITHDRAWN' && <p>这份资源的公开授权已撤回。校内原件仍按学校圈权限管理。</p>}
      {record?.status === 'READY' && (
        <div className="flex flex-col items-start gap-3">
          <p className="text-ink">
            {record.publicStatus === 'PUBLISHED' ? '公开副本已通过平台审核。' : '候选副本已提交，等待平台整理与审核。'}
          </p>
          {record.publicSlug && (
            <a
              href={`/resources/${encodeURIComponent(record.publicSlug)}`}
              target="_blank"
              rel="noopener noreferrer"
              className="text-primary"
            >
              查看公开页面
            </a>
          )}
          <p className="text-note">撤回公开授权会停止公开副本交付；不会删除校内原文件。</p>
          <Button variant="danger" disabled={isSaving} onClick={() => withdraw(record)}>
            撤回公开授权
          </Button>
        </div>
      )}
    </Dialog>
  );
}
