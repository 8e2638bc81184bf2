/*
 * Lists the public resources a signed-in teacher has saved or recently downloaded, and lets her
 * refresh them or mark a new version as seen. The lists come from a cached query keyed by the
 * account. Marking goes to the server first and then edits that cached answer in place, so the
 * badge disappears without another fetch. Errors of loading and of marking share one alert line.
 */
import { useQueryClient } from '@tanstack/react-query';
import { RefreshCw } from 'lucide-react';
import { Button, buttonLook } from '#core/kit/Button.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { useSession } from '#core/session/session.ts';
import { fetchMyPublicResources, markPublicResourceSeen } from '../../../client/public-resources.ts';
import type { MyPublicResources, PublicResourceEntry } from '../../../contract/public-resources.ts';

/** What the teacher has marked and downloaded in the public resource centre. Stays away for guests, and without one. */
export function MyPublicResourcesSection() {
  const ownerId = useSession().session?.id;
  // The owner is part of the key, so lists cached for one account are not shown to the next one
  // signing in on the same page.
  const key = ['my-public-resources', ownerId];
  const load = useLoad(key, fetchMyPublicResources, Boolean(ownerId));
  const queries = useQueryClient();
  const { isSaving, message, setMessage, save } = useSaving();
  const mine = load.data;
  // A message from saving comes before a loading error. Old lists and a failure can appear
  // together, since the sheet draws each on its own condition.
  const failure = message || (load.isError ? messageOf(load.error, '我的资源暂不可用。') : '');
  // While the first load runs there is neither data nor failure, so nothing is drawn. The same
  // holds when the answer is null. A failure without data still draws the sheet, so that the
  // refresh button can be reached.
  if (!ownerId || (!mine && !failure)) return null;

  // The cache is touched only after the server call succeeds; if that throws, the entry keeps its
  // button for another try.
  const acknowledge = ({ resource }: PublicResourceEntry) =>
    save(async () => {
      await markPublicResourceSeen(resource.id);
      const known = (entry: PublicResourceEntry) =>
        entry.resource.id === resource.id ? { ...entry, updateAvailable: false } : entry;
      // The same resource can stand in both lists, so both are mapped: if it is saved and recent,
      // updateAvailable turns false in each. An absent or null answer is passed back as it is.
      queries.setQueryData<MyPublicResources | null>(
        key,
        (lists) => lists && { saved: lists.saved.map(known), recent: lists.recent.map(known) },
      );
    }, '标记新版本失败。');

  return (
    <Sheet aria-label="我的公开资源">
      <SheetHead title="我的公开资源" description="收藏和最近下载的表格会出现在这里；关注更新由你主动选择。">
        <a href="/resources/" className={buttonLook('ghost', 'sm')}>
          浏览公开资源
        </a>
        <Button
          variant="secondary"
          size="sm"
          loading={load.isFetching}
          loadingText="刷新中…"
          onClick={() => {
            // The saving message would otherwise go on hiding the outcome of the new load, because
            // it takes precedence in failure.
            setMessage('');
            void load.refetch();
          }}
        >
          <RefreshCw />
          刷新
        </Button>
      </SheetHead>
      {failure && (
        <SheetPart role="alert" className="text-bad text-small">
          {failure}
        </SheetPart>
      )}
      {mine && mine.saved.length + mine.recent.length === 0 && (
        <SheetPart className="text-small">还没有收藏或下载记录。找到合适的表格后，可以收藏以便下次快速找回。</SheetPart>
      )}
      {mine && mine.saved.length > 0 && (
        <SheetPart>
          <h3 className="font-semibold text-ink text-small">已收藏与关注</h3>
          <ul className="mt-1 flex flex-col gap-1.5">
            {mine.saved.map((entry) => (
              <li key={entry.resource.id} className="flex flex-wrap items-center gap-x-3">
                <ResourceLink entry={entry} />
                <span className="text-ink-3 text-note">
                  第 {entry.resource.revision.revisionNo} 版 · {entry.bookmarked ? '已收藏' : '未收藏'}
                  {entry.following && ' · 已关注更新'}
                </span>
                {entry.updateAvailable && (
                  <Button variant="secondary" size="sm" paused={isSaving} onClick={() => acknowledge(entry)}>
                    新版本已发布 · 标记已了解
                  </Button>
                )}
              </li>
            ))}
          </ul>
        </SheetPart>
      )}
      {mine && mine.recent.length > 0 && (
        <SheetPart>
          <h3 className="font-semibold text-ink text-small">最近下载</h3>
          <ul className="mt-1 flex flex-wrap gap-x-5 gap-y-1">
            {mine.recent.map((entry) => (
              <li key={entry.resource.id}>
                <ResourceLink entry={entry} />
              </li>
            ))}
          </ul>
        </SheetPart>
      )}
    </Sheet>
  );
}

/**
 * The slug belongs to the resource but the title to its revision, so a new revision may change the
 * text of the link and keep its address.
 */
function ResourceLink({ entry: { resource } }: { entry: PublicResourceEntry }) {
  return (
    <a href={`/resources/${resource.slug}`} className="text-primary hover:text-primary-strong">
      {resource.revision.title}
    </a>
  );
}
