/*
 * Shows the published resources with their search box and category filter, and lets a reader
 * preview, download or report them. The filter belongs to the parent: edits go up through onSearch
 * and onCategory, and the matching items come back in lists. Loading more goes through
 * writes.work, which shares its busy state with the other writes. A report starts in a row, which
 * hands its resource to the one dialog at the foot of the tab.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { SearchBox } from '#core/kit/SearchBox.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { Tag } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { circleResourceFileUrl, downloadCircleResourceFile } from '../../../../client/circle-resources.ts';
import {
  type CircleResource,
  type CircleResourceCategory,
  previewTypes,
  resourceLimits,
} from '../../../../contract/circle-resources.ts';
import { categoryLabels } from '../../../../model/resource-texts.ts';
import { CategorySelect } from '../CategorySelect.tsx';
import { FileLine } from '../FileLine.tsx';
import type { ResourceLists } from '../use-resource-lists.ts';
import type { Writes } from '../use-writes.ts';
import { ResourceReportDialog } from './ResourceReportDialog.tsx';

interface PublishedTabProps {
  circleId: string;
  lists: ResourceLists;
  writes: Writes;
  /**
   * An empty string in either part means that this part does not narrow the list.
   */
  filter: { search: string; category: CircleResourceCategory | '' };
  onSearch: (text: string) => void;
  onCategory: (category: CircleResourceCategory | '') => void;
  /**
   * Offered in place of clearing the filter when the list is empty and nothing is being filtered.
   */
  onContribute: () => void;
}

/** 资源库: what every member may have. */
export function PublishedTab({
  circleId,
  lists,
  writes,
  filter,
  onSearch,
  onCategory,
  onContribute,
}: PublishedTabProps) {
  // Also decides whether the dialog is open: a resource opens it, undefined closes it.
  const [reported, setReported] = useState<CircleResource>();
  const { isLoading, published, hasMore } = lists;
  // There is no page until a first reading has succeeded; an empty array spares the code below
  // that case.
  const items = published?.items ?? [];
  // Tells an empty search result from an empty library, which differ in their wording and in what
  // their button does.
  const isFiltered = Boolean(filter.search || filter.category);
  // Keeps a second page from being asked for while the first request, or another write, is still
  // under way.
  const isOff = isLoading || writes.isBusy;

  // Both parts have to be emptied, since either one alone would still leave the list filtered.
  function clearFilter() {
    onSearch('');
    onCategory('');
  }

  // While loading, only the loading panel stands below the filter, even if lists still holds the
  // items of the reading before. After that comes either the empty panel or the sheet of items,
  // never both. The dialog is rendered in all of these states, so a reload does not unmount it.
  return (
    <div className="flex flex-col gap-4 max-md:gap-2">
      <div className="flex flex-wrap gap-3 max-md:px-4">
        <SearchBox
          value={filter.search}
          onChange={onSearch}
          placeholder="搜索资源名称或说明"
          maxLength={resourceLimits.search}
          className="min-w-0 flex-1 basis-60"
        />
        <CategorySelect
          value={filter.category}
          onChange={onCategory}
          all="全部类别"
          aria-label="按类别筛选"
          className="w-40 max-md:w-full"
        />
      </div>
      {isLoading && <StatusPanel tone="loading" title="正在加载校内资源…" className="max-md:mx-4" />}
      {!isLoading && items.length === 0 && (
        <StatusPanel
          className="max-md:mx-4"
          title={isFiltered ? '没有符合条件的资源' : '还没有已审核的资源'}
          description={isFiltered ? '试试其他关键词或类别。' : '你可以先投稿一份可供本校同事复用的资料。'}
          action={
            <Button variant="secondary" onClick={isFiltered ? clearFilter : onContribute}>
              {isFiltered ? '清除筛选' : '去投稿'}
            </Button>
          }
        />
      )}
      {!isLoading && items.length > 0 && (
        <Sheet>
          <ul className="divide-y divide-line">
            {items.map((resource) => (
              <PublishedResource
                key={resource.id}
                circleId={circleId}
                resource={resource}
                onReport={() => setReported(resource)}
              />
            ))}
          </ul>
        </Sheet>
      )}
      {!isLoading && hasMore && (
        <Button
          variant="secondary"
          disabled={isOff}
          className="self-center"
          onClick={() => writes.work(lists.loadMore, { failed: '加载更多失败' })}
        >
          加载更多资源
        </Button>
      )}
      <ResourceReportDialog
        circleId={circleId}
        resource={reported}
        writes={writes}
        onClose={() => setReported(undefined)}
      />
    </div>
  );
}

/**
 * One row of the library. It holds no state: downloads and previews are addressed by circle,
 * resource and file id together, and a report is passed up to the tab, which owns the dialog.
 */
function PublishedResource({
  circleId,
  resource,
  onReport,
}: {
  circleId: string;
  resource: CircleResource;
  onReport: () => void;
}) {
  const { id, title, description, category, author, publishedAt, createdAt, files } = resource;
  // Falls back to the creation time when there is no publication time. The day is reckoned in the
  // reader's own time zone: an instant at 18:00 UTC already reads as the next day at UTC+8.
  const date = new Date(publishedAt || createdAt).toLocaleDateString('zh-CN');
  // Files in any other state than READY are left out, so the inner list may be empty. Each
  // remaining file can be downloaded, but the preview link appears only for a MIME type in
  // previewTypes. The link opens a new tab, which gets no handle on this page through
  // window.opener.
  return (
    <li className="px-5 py-4 max-md:px-4">
      <div className="flex items-start gap-3">
        <div className="min-w-0 flex-1">
          <h3 className="flex flex-wrap items-center gap-2 font-semibold text-ink text-lead">
            <span className="wrap-anywhere">{title}</span>
            <Tag>{categoryLabels[category]}</Tag>
          </h3>
          {description && <p className="mt-1 whitespace-pre-line text-body wrap-anywhere">{description}</p>}
          <p className="mt-1 text-ink-3 text-note">
            {author.displayName} · {date}
          </p>
        </div>
        <Button variant="ghost" size="sm" aria-label={`举报${title}`} onClick={onReport}>
          举报
        </Button>
      </div>
      <ul className="mt-2">
        {files
          .filter(({ status }) => status === 'READY')
          .map((file) => (
            <FileLine key={file.id} file={file}>
              {previewTypes.includes(file.mimeType) && (
                <a
                  href={circleResourceFileUrl(circleId, id, file.id)}
                  target="_blank"
                  rel="noopener noreferrer"
                  aria-label={`预览${file.name}`}
                  className="text-primary text-small max-md:py-2"
                >
                  预览
                </a>
              )}
              <Button
                variant="secondary"
                size="sm"
                aria-label={`下载${file.name}`}
                onClick={() => downloadCircleResourceFile(circleId, id, file)}
              >
                下载
              </Button>
            </FileLine>
          ))}
      </ul>
    </li>
  );
}
