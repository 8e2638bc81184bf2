import { type FormEvent, useRef, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { fetchTagCoverageOverview, TAG_PAGE } from '../../client/user-tags.ts';
import { MOST_TAG_LETTERS } from '../../contract/people.ts';
import { formatBeijingTime } from '../../model/formats.ts';
import { UserDetailSheet } from '../../parts/UserDetailSheet.tsx';
import { useKeptFocus } from '../../parts/use-kept-focus.ts';
import { usePanelState } from '../../parts/widgets/use-panel-state.ts';
import { TagCoverageStats } from './TagCoverageStats.tsx';
import { TagDistribution } from './TagDistribution.tsx';
import { TagPanelStateView } from './TagPanelStateView.tsx';
import { TagUserListSection } from './TagUserListSection.tsx';
import type { TagSelection } from './tag-selection.ts';

/** How the operators' tags cover the teachers today, and who stands behind them. */
export default function PlatformTagsPanel() {
  const [text, setText] = useState('');
  const [query, setQuery] = useState('');
  const [offset, setOffset] = useState(0);
  const [refreshes, setRefreshes] = useState(0);
  const [selection, setSelection] = useState<TagSelection | null>(null);
  const [userOffset, setUserOffset] = useState(0);
  const [userId, setUserId] = useState<number | null>(null);
  /** The row whose detail was opened. */
  const openedRow = useRef<number | null>(null);
  const overviewPart = useKeptFocus();
  const refresh = () => setRefreshes((count) => count + 1);

  const { state } = usePanelState(
    (signal) => fetchTagCoverageOverview(query, TAG_PAGE, offset, signal),
    [query, offset, refreshes],
    { forbidden: [401, 403] },
  );

  function search(wanted: string) {
    setText(wanted);
    setQuery(wanted);
    setOffset(0);
    select(null);
    refresh();
  }

  function select(next: TagSelection | null) {
    openedRow.current = null;
    setSelection(next);
    setUserOffset(0);
  }

  return (
    <Sheet>
      <SheetHead title="标签分析" description="有效用户（沿用用户列表口径）的当前人工标签分布，不是历史趋势。">
        <Button variant="secondary" size="sm" aria-label="刷新标签分析" onClick={refresh}>
          刷新
        </Button>
      </SheetHead>
      <SheetPart>
        <form
          className="flex flex-wrap gap-2"
          onSubmit={(event: FormEvent) => {
            event.preventDefault();
            search(text.trim());
          }}
        >
          <TextInput
            type="search"
            aria-label="搜索标签"
            placeholder="按标签名称搜索，最多 40 字"
            maxLength={MOST_TAG_LETTERS}
            className="max-w-80"
            value={text}
            onChange={(event) => setText(event.target.value)}
          />
          <Button type="submit" variant="secondary">
            搜索标签
          </Button>
          {query ? (
            <Button variant="ghost" onClick={() => search('')}>
              清除搜索
            </Button>
          ) : null}
        </form>
      </SheetPart>
      <SheetPart>
        <TagPanelStateView state={state} title="标签分析" onRetry={refresh}>
          {(overview) => (
            <section ref={overviewPart} className="flex flex-col gap-5">
              <p className="text-ink-3 text-note">
                更新于 {formatBeijingTime(overview.generatedAt)} · 北京时间。仅当前状态，不提供标签创建时间或历史变化。
              </p>
              <TagCoverageStats totals={overview.totals} selection={selection} onSelect={select} />
              <TagDistribution
                overview={overview}
                query={query}
                selection={selection}
                onSelect={select}
                onPage={setOffset}
              />
              {selection ? (
                <TagUserListSection
                  selection={selection}
                  offset={userOffset}
                  refreshes={refreshes}
                  onPage={setUserOffset}
                  onRetry={refresh}
                  openedRow={openedRow}
                  onShow={setUserId}
                />
              ) : (
                <p className="text-small">点击标签或“已标记用户 / 未标记用户”指标，在此查看对应用户。</p>
              )}
            </section>
          )}
        </TagPanelStateView>
      </SheetPart>
      <UserDetailSheet
        userId={userId}
        title="用户详情"
        description="复用用户列表详情；关闭后重新读取标签分布和当前用户列表。"
        onClose={() => {
          setUserId(null);
          refresh();
        }}
      />
    </Sheet>
  );
}
