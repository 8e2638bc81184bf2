/*
 * Lists the document topics, opens one for editing beside the list and starts new ones. The
 * topics, the open draft, the messages and the requests belong to the desk from useTopicDesk; this
 * component adds only whether the creation dialog is open. The topic editor gets the same desk, so
 * its changes show up in the list as well. Opening another topic or starting a new one first
 * passes mayDrop, because either would leave an edited draft behind.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { mayDrop, useUnsavedWork } from '#core/page/unsaved-work.ts';
import { createContentTopic } from '../../client/content-api.ts';
import { LONGEST_TOPIC_TITLE } from '../../contract/content.ts';
import { topicStateLabel } from '../../model/content-texts.ts';
import { usePlatformAccess } from '../../parts/platform-access.ts';
import { besideList, EntryButton } from './EntryButton.tsx';
import { NewDraftDialog } from './NewDraftDialog.tsx';
import { TopicEditor } from './TopicEditor.tsx';
import { useTopicDesk } from './use-topic-desk.ts';

/** Published documents in order, for one task of a teacher. `changes` counts those that were published or taken offline. */
export function ContentTopics({ changes }: { changes: number }) {
  const desk = useTopicDesk(changes);
  const { topics, topic, draft, isChanged, isLoading, isBusy, error, status, open, write } = desk;
  // Within this component the right decides only whether the create button appears; the list and
  // the topic editor are rendered without it.
  const { canEditContent } = usePlatformAccess();
  const [isCreating, setCreating] = useState(false);
  useUnsavedWork(isChanged);

  // The loading text shows only while there are no topics, so a repeated read leaves the list
  // standing. The empty text also waits for the error to be gone, since a failed read does not
  // prove that there are no topics. The open row is found by object identity, so the desk's topic
  // has to be the very object in its list and not a copy.
  return (
    <Sheet aria-label="公开资源专题">
      <SheetHead
        title="文档专题"
        description="按教师任务整理已发布文档。编辑先保存草稿，审核发布后才更新公开页；文档下架会立即从专题移除。"
      >
        {canEditContent ? (
          <Button variant="secondary" size="sm" paused={isBusy} onClick={() => mayDrop(isChanged) && setCreating(true)}>
            <Plus />
            新建专题
          </Button>
        ) : null}
      </SheetHead>
      <div className="px-5 text-small *:pb-3 max-md:px-4">
        {error ? (
          <p role="alert" className="text-bad">
            {error}
          </p>
        ) : null}
        {status ? (
          <p role="status" className="text-good">
            {status}
          </p>
        ) : null}
        {isLoading && topics.length === 0 ? <p role="status">正在读取专题…</p> : null}
        {!isLoading && topics.length === 0 && !error ? (
          <p>还没有专题。收到并审核正式文档后，可按“开学准备”等真实任务组织专题。</p>
        ) : null}
      </div>
      {topics.length > 0 ? (
        <div className={`border-line border-t ${besideList}`}>
          <ul className="py-2">
            {topics.map((one) => (
              <EntryButton
                key={one.id}
                title={one.draftTitle}
                note={`${topicStateLabel(one.status)} · ${one.draftResourceIds.length} 份草稿关联`}
                isOpen={one === topic}
                onOpen={() => mayDrop(isChanged) && open(one)}
              />
            ))}
          </ul>
          {topic && draft ? <TopicEditor desk={desk} topic={topic} draft={draft} /> : null}
        </div>
      ) : null}
      <NewDraftDialog
        open={isCreating}
        name="新建文档专题"
        description="先保存标题；关联已发布文档并通过审核后才会公开。"
        label="专题标题"
        maxLength={LONGEST_TOPIC_TITLE}
        isBusy={isBusy}
        onCreate={(title) => write(() => createContentTopic(title), '专题草稿已创建。')}
        onClose={() => setCreating(false)}
      />
    </Sheet>
  );
}
