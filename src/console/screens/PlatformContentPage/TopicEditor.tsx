/*
 * Edits the draft of one topic and lets it be saved, published or taken offline. Typing goes into
 * the desk's draft, and saving sends that draft through the desk's `write`. Publishing and taking
 * offline first set a `decision`; its dialog gathers what is needed and then calls `perform`,
 * which goes through the same `write`. Publishing waits until the draft is saved, because it is
 * given the stored topic and not the typed texts.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Textarea, TextInput } from '#core/kit/TextInput.tsx';
import { offlineContentTopic, publishContentTopic, updateContentTopic } from '../../client/content-api.ts';
import {
  type ContentTopic,
  LONGEST_TOPIC_SUMMARY,
  LONGEST_TOPIC_TITLE,
  MOST_TOPIC_POSITION,
  SHORTEST_TOPIC_SUMMARY,
  type TopicDraft,
  topicDraft,
} from '../../contract/content.ts';
import { usePlatformAccess } from '../../parts/platform-access.ts';
import { type Decision, DecisionDialogs } from './DecisionDialogs.tsx';
import { TopicResources } from './TopicResources.tsx';
import type { TopicDesk } from './use-topic-desk.ts';

const FAILURE = '专题操作未完成，请检查错误后重试';

/**
 * `topic` is what is stored and `draft` is what is typed; they differ until the draft is saved.
 * The fields show the draft, while the header, the readiness check and the decisions go by the
 * topic.
 */
export function TopicEditor({ desk, topic, draft }: { desk: TopicDesk; topic: ContentTopic; draft: TopicDraft }) {
  const { setDraft, isChanged, isBusy, write } = desk;
  const { canEditContent, canReviewContent } = usePlatformAccess();
  // Null means that no dialog is shown. A decision keeps the topic as it was when its button was
  // pressed, because `perform` closes over it.
  const [decision, setDecision] = useState<Decision | null>(null);
  const [selfReviewConfirmed, setSelfReviewConfirmed] = useState(false);
  const isPublic = topic.status === 'PUBLISHED';
  // The fields are locked during a write as well: when it is done, the desk replaces the draft
  // with the stored one, and anything typed in between would be lost.
  const isReadOnly = !canEditContent || isBusy;
  // Merges the given fields into the draft and leaves the others as they are. An emptied position
  // arrives as 0, since `Number('')` is 0, and the field shows that 0 as blank so that a new
  // number can be typed.
  const change = (fields: Partial<TopicDraft>) => setDraft({ ...draft, ...fields });
  // Looks at the stored draft, which equals the typed one once nothing is changed. Spaces at
  // either end do not count: if the minimum were 20, a summary of 18 characters and 5 trailing
  // spaces would not be enough.
  const isReady =
    !isChanged && topic.draftResourceIds.length > 0 && topic.draftSummary.trim().length >= SHORTEST_TOPIC_SUMMARY;

  // Only opens the dialog; nothing is sent before `perform` is called.
  function publish() {
    // A confirmation belongs to one attempt, so one ticked for an earlier attempt must not carry
    // over to this one.
    setSelfReviewConfirmed(false);
    setDecision({
      title: '确认发布专题',
      description: '请核对任务说明、文档顺序和每份文件的当前公开状态。',
      action: 'platform.content.review',
      target: topic.id,
      selfReview: '若由本人编辑，我确认以本人审核发布并承担审核责任',
      failure: FAILURE,
      // The proof token and the confirmation come from the dialog at the moment of the call, not
      // from this render. The text at the end becomes the desk's status once the write has
      // succeeded.
      perform: (given) =>
        write(() => publishContentTopic(topic, given.proofToken, given.selfReviewConfirmed), '专题已发布。'),
    });
  }
  // Asks for a reason where publishing asks for a self-review. It does not depend on `isReady`,
  // since the readiness of the draft has no bearing on withdrawing the public version; its button
  // is shown to reviewers only while the topic is published.
  const takeOffline = () =>
    setDecision({
      title: '确认下架专题',
      description: '下架后公开专题立即不可访问。',
      action: 'platform.content.offline',
      target: topic.id,
      reason: { label: '下架原因' },
      failure: FAILURE,
      perform: ({ proofToken, reason }) => write(() => offlineContentTopic(topic, proofToken, reason), '专题已下架。'),
    });

  return (
    <section aria-labelledby="opened-topic" className="flex min-w-0 flex-col gap-4 px-5 py-4 max-md:px-4">
      <header>
        <h3 id="opened-topic" className="font-semibold text-ink text-lead">
          编辑专题
        </h3>
        <p className="break-all text-ink-3 text-note">
          {topic.slug} · 版本 {topic.rowVersion}
        </p>
        {isPublic ? (
          <p className="mt-1 text-small">
            当前公开版：{topic.publishedTitle}（{topic.publishedResourceIds.length} 份）。下面的改动需再次审核发布。
          </p>
        ) : null}
      </header>
      <div className="grid gap-x-4 gap-y-3 md:grid-cols-[minmax(0,1fr)_11rem]">
        <Field label="标题">
          <TextInput
            readOnly={isReadOnly}
            maxLength={LONGEST_TOPIC_TITLE}
            value={draft.title}
            onChange={(event) => change({ title: event.target.value })}
          />
        </Field>
        <Field label="首页排序（1 最靠前）">
          <TextInput
            type="number"
            readOnly={isReadOnly}
            min={1}
            max={MOST_TOPIC_POSITION}
            value={draft.position || ''}
            onChange={(event) => change({ position: Number(event.target.value) })}
          />
        </Field>
        <Field label="任务说明" className="md:col-span-2">
          <Textarea
            data-unwatched
            readOnly={isReadOnly}
            maxLength={LONGEST_TOPIC_SUMMARY}
            value={draft.summary}
            onChange={(event) => change({ summary: event.target.value })}
          />
        </Field>
      </div>
      <TopicResources desk={desk} ids={draft.resourceIds} onChange={(resourceIds) => change({ resourceIds })} />
      {isChanged ? (
        <p className="text-small text-warn">有未保存的修改；先保存草稿，再审核发布。</p>
      ) : canReviewContent && !isReady ? (
        <p className="text-ink-3 text-small">
          关联文档并写好任务说明（至少 {SHORTEST_TOPIC_SUMMARY} 个字）后才能审核发布。
        </p>
      ) : null}
      <div className="flex flex-wrap items-center justify-end gap-2">
        {isPublic ? (
          <a
            href={`/resources/topics/${topic.slug}`}
            target="_blank"
            rel="noopener noreferrer"
            className="mr-auto text-primary text-small"
          >
            查看公开版
          </a>
        ) : null}
        {canReviewContent && isPublic ? (
          <Button variant="danger" paused={isBusy} onClick={takeOffline}>
            下架专题
          </Button>
        ) : null}
        {canEditContent ? (
          <Button
            variant="secondary"
            disabled={!topicDraft.safeParse(draft).success}
            paused={isBusy}
            onClick={() => write(() => updateContentTopic(topic, draft), '专题草稿已保存。公开页仍使用已审核版本。')}
          >
            保存草稿
          </Button>
        ) : null}
        {canReviewContent ? (
          <Button disabled={!isReady} paused={isBusy} onClick={publish}>
            审核发布
          </Button>
        ) : null}
      </div>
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
