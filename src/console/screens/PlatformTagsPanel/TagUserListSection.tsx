/*
 * Reads one page of the users behind the tag selection and lists them as buttons that open a
 * detail. Scope, tag key, offset and refresh count decide when the page is read. The offset, the
 * count and the ref that remembers the opened row belong to the parent. A click writes the row's
 * place into that ref before it calls `onShow`; when a list with rows mounts next, focus goes to
 * that place and the ref is cleared.
 */
import { type RefObject, useCallback } from 'react';
import { listTagUsers, TAG_PAGE } from '../../client/user-tags.ts';
import { formatBeijingTime } from '../../model/formats.ts';
import { countText } from '../../model/people-texts.ts';
import { useKeptFocus } from '../../parts/use-kept-focus.ts';
import { usePanelState } from '../../parts/widgets/use-panel-state.ts';
import { TagPager } from './TagPager.tsx';
import { TagPanelStateView } from './TagPanelStateView.tsx';
import type { TagSelection } from './tag-selection.ts';

/** Who stands behind what is chosen above. Read apart from it, and anew with each refresh of the panel. */
export function TagUserListSection({
  selection,
  offset,
  refreshes,
  onPage,
  onRetry,
  openedRow,
  onShow,
}: {
  selection: TagSelection;
  offset: number;
  refreshes: number;
  onPage: (offset: number) => void;
  onRetry: () => void;
  /** Outlives the list, which is read anew when the detail closes. */
  openedRow: RefObject<number | null>;
  onShow: (userId: number) => void;
}) {
  const { scope } = selection;
  // Only the scope `tag` has a key; for the two others the request gets undefined.
  const tag = scope === 'tag' ? selection.key : undefined;
  // `refreshes` is no part of the request. It stands among the dependencies so that a changed
  // count reads the same page again.
  const { state } = usePanelState(
    (signal) => listTagUsers(scope, tag, TAG_PAGE, offset, signal),
    [scope, tag, offset, refreshes],
    { forbidden: [401, 403] },
  );
  const listPart = useKeptFocus();
  // One goes on from where the detail was opened, or from who has taken that place.
  const goOn = useCallback(
    (list: HTMLUListElement | null) => {
      // React hands over null when the list unmounts, and a null row means that no detail was
      // opened, so mere paging leaves the focus alone. The callback keeps its identity between
      // renders; otherwise the render after a click would call it again and use up the row too
      // early.
      if (!list || openedRow.current === null) return;
      const rows = list.querySelectorAll('button');
      // If row 4 was opened and three rows come back, min(4, 2) focuses the last one.
      rows[Math.min(openedRow.current, rows.length - 1)]?.focus();
      openedRow.current = null;
    },
    [openedRow],
  );
  const title = scope === 'tag' ? `标签：${selection.name}` : scope === 'tagged' ? '已标记用户' : '未标记用户';

  return (
    <section aria-label={title}>
      <h3 className="wrap-anywhere font-semibold text-ink">{title}</h3>
      <TagPanelStateView state={state} title="标签用户" onRetry={onRetry}>
        {(list) => (
          <section ref={listPart}>
            <p className="text-ink-3 text-note">
              共 {countText(list.totalUsers)} 位 · 更新于 {formatBeijingTime(list.generatedAt)}
              （北京时间），与上方分布分别读取，期间标签变化可能造成短暂差异。
            </p>
            {list.users.length === 0 ? (
              <div className="py-6 text-center text-small">
                <p className="text-ink">当前页没有用户</p>
                <p className="text-ink-3">此范围当前未返回有效用户，标签可能已经变化；可刷新或返回上一页。</p>
              </div>
            ) : (
              <ul ref={goOn} className="my-2 divide-y divide-line">
                {list.users.map(({ userId, displayName, publicCode, createdAt }, row) => (
                  <li key={userId}>
                    <button
                      type="button"
                      aria-label={`查看用户 ${displayName} 详情`}
                      onClick={() => {
                        // The place is kept, not the user id, so that focus has somewhere to go
                        // even if this user has left the list.
                        openedRow.current = row;
                        onShow(userId);
                      }}
                      className="flex w-full flex-wrap items-baseline gap-x-3 px-1 py-2 text-left transition-colors hover:bg-sunken"
                    >
                      <span className="font-semibold text-ink">{displayName}</span>
                      <span className="text-ink-3 text-note">{publicCode}</span>
                      <span className="ml-auto text-note">注册于 {formatBeijingTime(createdAt)}</span>
                    </button>
                  </li>
                ))}
              </ul>
            )}
            <TagPager label="标签用户" {...list} onPage={onPage} />
          </section>
        )}
      </TagPanelStateView>
    </section>
  );
}
