/*
 * Puts the figures, topics, school submissions and the resource list with its editor on one page
 * for those who may edit or review. One resource desk is shared by list and editor, and
 * submissions open their drafts through the same function as the list. A decision in the editor
 * raises a counter that is passed to the topics.
 */
import { useRef, useState } from 'react';
import { PageShell } from '#core/kit/PageShell.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { mayDrop, useUnsavedWork } from '#core/page/unsaved-work.ts';
import { usePlatformAccess } from '../../parts/platform-access.ts';
import { ContentTopics } from './ContentTopics.tsx';
import { besideList } from './EntryButton.tsx';
import { PublicSubmissions } from './PublicSubmissions.tsx';
import { ResourceEditor } from './ResourceEditor.tsx';
import { ResourceFigures } from './ResourceFigures.tsx';
import { ResourceList } from './ResourceList.tsx';
import { useResourceDesk } from './use-resource-desk.ts';

/** The documents that everybody may use: written, reviewed, published, and how they are used. */
export default function PlatformContentPage() {
  const { canEditContent, canReviewContent } = usePlatformAccess();
  // The desk's hook sits in Content, so it does not run for an account without either right.
  if (canEditContent || canReviewContent) return <Content />;
  return (
    <PageShell title="内容管理" description="当前账号没有公开资源管理权限。">
      <p className="max-md:px-4">请联系平台管理员配置内容管理权限。</p>
    </PageShell>
  );
}

function Content() {
  const desk = useResourceDesk();
  /** What becomes public or goes offline changes the topics, too. */
  const [publicChanges, setPublicChanges] = useState(0);
  useUnsavedWork(desk.isChanged);

  /** What opens may lie far below what was pressed. */
  const editor = useRef<HTMLDivElement>(null);
  // Waits for the desk, then for the next frame, so that the new heading can be in the page before
  // it is measured. In a window 800 pixels high, a heading at 300 stays put, while one at 500 or
  // above the top edge is scrolled into view. Without a heading, top is 0 and nothing moves.
  async function open(id: string) {
    if (!mayDrop(desk.isChanged)) return;
    await desk.open(id);
    requestAnimationFrame(() => {
      const title = editor.current?.querySelector('h2');
      const top = title?.getBoundingClientRect().top ?? 0;
      if (top < 0 || top > window.innerHeight / 2) title?.scrollIntoView();
    });
  }
  return (
    <PageShell title="内容管理" description="整理班主任常用表格，上传原文件与独立预览，通过审核后才会公开。">
      <ResourceFigures />
      <ContentTopics changes={publicChanges} />
      <PublicSubmissions onOpenDraft={open} />
      <Sheet className={besideList}>
        <ResourceList desk={desk} onOpen={open} />
        <div ref={editor} className="min-w-0">
          <ResourceEditor desk={desk} onDecided={() => setPublicChanges((count) => count + 1)} />
        </div>
      </Sheet>
      {desk.error ? (
        <p
          role="alert"
          className="sticky bottom-3 z-10 self-center rounded-control border border-line-strong bg-raised px-3 py-1.5 text-bad text-small max-md:mx-4"
        >
          {desk.error}
        </p>
      ) : null}
    </PageShell>
  );
}
