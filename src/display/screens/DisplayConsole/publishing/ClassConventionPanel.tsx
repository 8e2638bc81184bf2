import { useEffect, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { ContextMenu, useContextMenu } from '#core/kit/ContextMenu.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { isComposing } from '#core/kit/is-composing.ts';
import { MenuItem } from '#core/kit/Menu.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { createAnnouncement } from '../../../client/announcements-api.ts';
import { validateAnnouncementDraft } from '../../../model/announcements.ts';
import {
  ARTICLE_MAX_LENGTH,
  buildConventionSummary,
  CONVENTION_MAX_LENGTH,
  type ConventionArticle,
} from '../../../model/convention.ts';
import { ConventionArticleCard } from './ConventionArticleCard.tsx';
import { PanelMessages, usePanelMessages } from './PanelMessages.tsx';
import { PublishingClassSelect } from './PublishingClassSelect.tsx';
import { SubitemsEditor } from './SubitemsEditor.tsx';
import { usePublishingClass } from './use-publishing-class.ts';

/** The convention is written article by article and published as one announcement. */
export function ClassConventionPanel() {
  const publishingClass = usePublishingClass();
  const { classId, failure } = publishingClass;
  const messages = usePanelMessages();
  const [articles, setArticles] = useState<readonly ConventionArticle[]>([]);
  const [newContent, setNewContent] = useState('');
  const [editedId, setEditedId] = useState<string | null>(null);
  const { isSaving: isPublishing, save } = useSaving({ say: messages.setError });
  const menu = useArticleMenu();

  const summary = buildConventionSummary(articles);
  const isTooLong = summary.length > CONVENTION_MAX_LENGTH;

  function add() {
    const content = newContent.trim();
    if (!content || isPublishing) return;
    setArticles([...articles, { id: randomUuidV4(), content, subitems: [] }]);
    setNewContent('');
    messages.setError('');
  }

  function remove(id: string) {
    setArticles((present) => present.filter((article) => article.id !== id));
    if (editedId === id) setEditedId(null);
  }

  function saveSubitems(id: string, subitems: string[]) {
    setArticles((present) => present.map((article) => (article.id === id ? { ...article, subitems } : article)));
    setEditedId(null);
  }

  async function publish() {
    const draft = { content: summary, marquee: true, priority: 'IMPORTANT' } as const;
    const refusal = isTooLong
      ? `公约汇总不得超过 ${CONVENTION_MAX_LENGTH} 个字符，请拆分或精简条文。`
      : validateAnnouncementDraft(draft);
    if (refusal) return messages.setError(refusal);
    await save(async () => {
      messages.clear();
      await createAnnouncement(classId, draft, randomUuidV4());
      messages.setNotice('班级公约已按条发布，并将以重要内容同步到班级大屏。');
    }, '班级公约发布失败，请稍后重试。');
  }

  return (
    <div className="flex flex-col gap-4">
      <PublishingClassSelect publishingClass={publishingClass} label="选择公约班级" disabled={isPublishing} />
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form */}
      <div role="group" aria-label="公约条文编辑器" className="flex flex-col gap-2">
        <p className="flex justify-between text-small">
          条文
          <span className={classNames('tabular-nums', isTooLong && 'font-semibold text-warn')}>
            {summary.length}/{CONVENTION_MAX_LENGTH} 字
          </span>
        </p>
        {articles.length === 0 ? (
          <p className="text-ink-3 text-small">还没有条文，从下方添加第一条。</p>
        ) : (
          <ol className="divide-y divide-line rounded-control border border-line">
            {articles.map((article, index) => (
              <ConventionArticleCard
                key={article.id}
                article={article}
                index={index}
                isEdited={article.id === editedId}
                opensMenu={menu.on(article.id)}
                onRemove={() => remove(article.id)}
              >
                <SubitemsEditor
                  index={index}
                  subitems={article.subitems}
                  onClose={() => setEditedId(null)}
                  onSave={(subitems) => saveSubitems(article.id, subitems)}
                />
              </ConventionArticleCard>
            ))}
          </ol>
        )}
        <div className="flex gap-2">
          <TextInput
            aria-label="新条文内容"
            placeholder="输入条文内容，回车添加下一条"
            maxLength={ARTICLE_MAX_LENGTH}
            value={newContent}
            disabled={isPublishing}
            onChange={({ target }) => setNewContent(target.value)}
            onKeyDown={(event) => {
              if (event.key === 'Enter' && !isComposing(event)) add();
            }}
          />
          <Button variant="secondary" disabled={isPublishing || newContent.trim() === ''} onClick={add}>
            添加条文
          </Button>
        </div>
      </div>
      {articles.length > 0 ? (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form
        <div role="group" aria-label="公约汇总预览" className="rounded-control bg-sunken px-4 py-3">
          <p className="text-note">发布汇总预览</p>
          <p className="mt-1 whitespace-pre-wrap break-words text-ink">{summary}</p>
        </div>
      ) : null}
      <PanelMessages error={messages.error || failure} notice={messages.notice} />
      <Button
        className="self-end"
        loading={isPublishing}
        loadingText="正在发布…"
        disabled={!classId || articles.length === 0 || isTooLong}
        onClick={publish}
      >
        按条发布公约
      </Button>
      <ContextMenu menu={menu} label="条文操作">
        {(id) => (
          <>
            <MenuItem onClick={() => setEditedId(id)}>设置子项目</MenuItem>
            <MenuItem danger onClick={() => remove(id)}>
              删除条文
            </MenuItem>
          </>
        )}
      </ContextMenu>
    </div>
  );
}

/** A menu of two lines that keeps clear of the window's edges and goes with whatever scrolls. */
function useArticleMenu() {
  const menu = useContextMenu<string>();
  const { opened, close } = menu;
  const isOpen = opened !== null;
  // biome-ignore lint/correctness/useExhaustiveDependencies: close only sets a state
  useEffect(() => {
    if (!isOpen) return;
    window.addEventListener('scroll', close, true);
    return () => window.removeEventListener('scroll', close, true);
  }, [isOpen]);
  if (!opened) return menu;
  const x = Math.min(opened.x, window.innerWidth - 208);
  const y = Math.min(opened.y, window.innerHeight - 120);
  return { ...menu, opened: { ...opened, x, y } };
}
