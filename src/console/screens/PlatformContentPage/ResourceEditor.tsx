/*
 * Shows the opened resource with its texts, files and duty mapping, and offers the steps that its
 * state and the viewer's rights allow. Drafts are saved, submitted and succeeded by new revisions
 * directly through the desk's write. Approving, rejecting and taking offline instead build a
 * Decision, which DecisionDialogs carries through reason and identity check before the write
 * happens. A decision that succeeded is reported through onDecided, so that the page can tell the
 * topics.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { mayDrop } from '#core/page/unsaved-work.ts';
import {
  createPublicResourceRevision,
  offlinePublicResource,
  reviewPublicResource,
  submitPublicResource,
  updatePublicResource,
} from '../../client/content-api.ts';
import { type PublicResource, revisionTexts } from '../../contract/public-resources.ts';
import { contentStateLabel } from '../../model/content-texts.ts';
import { usePlatformAccess } from '../../parts/platform-access.ts';
import { type Decision, DecisionDialogs } from './DecisionDialogs.tsx';
import { DutyTemplateSection } from './DutyTemplateSection.tsx';
import { ResourceFiles } from './ResourceFiles.tsx';
import { RevisionForm } from './RevisionForm.tsx';
import type { ResourceDesk } from './use-resource-desk.ts';

export function ResourceEditor({ desk, onDecided }: { desk: ResourceDesk; onDecided: () => void }) {
  const { resource, texts, setTexts, isChanged, isBusy, write } = desk;
  const { canEditContent, canReviewContent } = usePlatformAccess();
  const [decision, setDecision] = useState<Decision | null>(null);
  const [selfReviewConfirmed, setSelfReviewConfirmed] = useState(false);
  // Has to stay below the hooks, since React needs the same hooks in the same order whether or not
  // a resource is open.
  if (!resource || !texts) return <p className="px-5 py-4 text-small max-md:px-4">选择资源以编辑、上传或审核。</p>;

  const { status, revision } = resource;
  // A revision can be changed as a draft or after rejection. While it waits for review and once it
  // is approved, saving and submitting are withheld, and the files and the duty mapping are told
  // that they may not change.
  const isOpen = revision.reviewState === 'DRAFT' || revision.reviewState === 'REJECTED';
  const mayChange = canEditContent && isOpen;
  const isPublic = status === 'PUBLISHED';
  // Only prepares the dialog; nothing is sent yet. Unsaved texts are asked about first, because
  // the decision applies to the stored resource and not to what is typed. The target differs by
  // kind: taking offline concerns the whole resource, a review just the one revision.
  const decide = (kind: keyof typeof DECISIONS) =>
    mayDrop(isChanged) &&
    setDecision({
      ...DECISIONS[kind],
      description: '请核对原文件、预览、来源及使用许可。此操作还需本人验证。',
      target: kind === 'OFFLINE' ? resource.id : revision.id,
      failure: '操作未完成，请刷新资源后重试',
      // The perform called inside is the function at the end of the module, not this property. The
      // result of write is passed on, so that the dialog can tell success from failure, and
      // onDecided runs on success alone.
      perform: async (given) => {
        const isDone = await write(() => perform(resource, kind, given));
        if (isDone) onDecided();
        return isDone;
      },
    });

  // State and review state are separate: a published resource may have a newer revision waiting
  // for review. The header then shows both, and a reviewer gets the buttons for taking offline and
  // for deciding. Saving sends the typed texts and requires them to pass the schema. Submitting
  // sends only the stored resource, so it asks about unsaved texts first.
  return (
    <section aria-labelledby="opened-resource" className="flex min-w-0 flex-col gap-5 px-5 py-4 max-md:px-4">
      <header className="flex flex-wrap items-start gap-3">
        <div className="mr-auto min-w-0">
          <h2 id="opened-resource" className="scroll-my-20 font-semibold text-ink text-lead">
            {revision.title}
          </h2>
          <p className="break-all text-ink-3 text-note">
            {contentStateLabel(status)} · 第 {revision.revisionNo} 版
            {isPublic && revision.reviewState !== 'APPROVED' ? `（${contentStateLabel(revision.reviewState)}）` : ''} ·{' '}
            {resource.slug}
          </p>
        </div>
        {canEditContent && isPublic && revision.reviewState === 'APPROVED' ? (
          <Button
            variant="secondary"
            paused={isBusy}
            onClick={() => mayDrop(isChanged) && write(() => createPublicResourceRevision(resource))}
          >
            新建版本
          </Button>
        ) : null}
      </header>
      {revision.reviewReason ? <Reason label="退回原因" text={revision.reviewReason} /> : null}
      {status === 'OFFLINE' && resource.offlineReason ? (
        <Reason label="下架原因" text={resource.offlineReason} />
      ) : null}

      <RevisionForm texts={texts} isReadOnly={!canEditContent} onChange={setTexts} />
      {mayChange ? (
        <div className="flex flex-wrap justify-end gap-2">
          <Button
            variant="secondary"
            disabled={!revisionTexts.safeParse(texts).success}
            paused={isBusy}
            onClick={() => write(() => updatePublicResource(resource, texts))}
          >
            保存草稿
          </Button>
          <Button paused={isBusy} onClick={() => mayDrop(isChanged) && write(() => submitPublicResource(resource))}>
            提交审核
          </Button>
        </div>
      ) : null}

      <ResourceFiles desk={desk} resource={resource} mayChange={mayChange} />
      <DutyTemplateSection desk={desk} resource={resource} mayChange={mayChange} />

      {canReviewContent && (revision.reviewState === 'PENDING_REVIEW' || isPublic) ? (
        <div className="flex flex-wrap justify-end gap-2 border-line border-t pt-4">
          {isPublic ? (
            <Button variant="danger" paused={isBusy} onClick={() => decide('OFFLINE')}>
              下架资源
            </Button>
          ) : null}
          {revision.reviewState === 'PENDING_REVIEW' ? (
            <>
              <Button variant="secondary" paused={isBusy} onClick={() => decide('REJECT')}>
                退回修改
              </Button>
              <Button paused={isBusy} onClick={() => decide('APPROVE')}>
                审核通过
              </Button>
            </>
          ) : null}
        </div>
      ) : null}
      {decision ? (
        <DecisionDialogs
          decision={decision}
          selfReviewConfirmed={selfReviewConfirmed}
          onSelfReview={setSelfReviewConfirmed}
          isBusy={isBusy}
          onClose={() => setDecision(null)}
        />
      ) : null}
    </section>
  );
}

function Reason({ label, text }: { label: string; text: string }) {
  return (
    <p className="whitespace-pre-line wrap-anywhere text-ink text-small">
      <span className="font-semibold">{label}：</span>
      {text}
    </p>
  );
}

/**
 * The keys are the kinds that decide accepts. A reason without isOptional is compulsory in the
 * dialog, so rejecting and taking offline need one while approving does not. The constant
 * assertion keeps each action a literal, as Decision demands, instead of widening it to any
 * string.
 */
const DECISIONS = {
  APPROVE: {
    title: '确认发布',
    action: 'platform.content.review',
    reason: { label: '审核备注（选填）', isOptional: true },
    selfReview: '若由本人提交，我确认以本人审核发布并承担审核责任',
  },
  REJECT: { title: '退回资源', action: 'platform.content.review', reason: { label: '原因' } },
  OFFLINE: { title: '下架资源', action: 'platform.content.offline', reason: { label: '原因' } },
} as const;

/**
 * Once OFFLINE is ruled out, the type of kind narrows to APPROVE or REJECT, which goes to the
 * review call as the verdict. The self-review tick is sent with reviews only; for taking offline
 * it is dropped.
 */
const perform = (
  resource: PublicResource,
  kind: keyof typeof DECISIONS,
  { reason, proofToken, selfReviewConfirmed }: Parameters<Decision['perform']>[0],
) =>
  kind === 'OFFLINE'
    ? offlinePublicResource(resource, reason, proofToken)
    : reviewPublicResource(resource, kind, reason, proofToken, selfReviewConfirmed);
