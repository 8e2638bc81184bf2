/*
 * Lays out the shared resources of a circle as tabs for published items, the viewer's own ones and
 * moderation. It holds the tab, search and category, and reads the lists with them. The lists and
 * one set of write helpers go to all three tabs, so a write in one tab disables the refresh button
 * here. The write helpers get the reload function of the lists.
 */
import { RefreshCw } from 'lucide-react';
import { useDeferredValue, useState } from 'react';
import { IconButton } from '#core/kit/Button.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { type TabOption, Tabs } from '#core/kit/Tabs.tsx';
import type { CircleResourceCategory } from '../../../contract/circle-resources.ts';
import { ModerationTab } from './moderation/ModerationTab.tsx';
import { OwnTab } from './own/OwnTab.tsx';
import { PublishedTab } from './published/PublishedTab.tsx';
import { useResourceLists } from './use-resource-lists.ts';
import { useWrites } from './use-writes.ts';

type Tab = 'published' | 'mine' | 'moderation';

/** What the members of a circle share. `userId` is the public id of who looks at it. */
export function CircleResourceLibrary({ circleId, userId }: { circleId: string; userId: string }) {
  // This is the wanted tab; what is displayed is worked out below, so a missing queue never
  // overwrites the wish.
  const [tab, setTab] = useState<Tab>('published');
  const [search, setSearch] = useState('');
  const [category, setCategory] = useState<CircleResourceCategory | ''>('');
  // The input shows each key press at once while the lists may follow with a slightly older
  // search. Trimming makes " a " and "a" the same search.
  const lists = useResourceLists(circleId, useDeferredValue(search.trim()), category);
  const writes = useWrites(lists.reload);
  // Whether a queue came back decides if the moderation tab is offered.
  const { queue, isLoading, error } = lists;
  // Submissions and reports add up in the tab label: 3 items and 2 reports show 5, while 0 shows
  // no number.
  const waiting = queue ? queue.items.length + queue.reports.length : 0;
  // The last tab goes while everything is read again; the manager then stands there once more.
  const shown = tab === 'moderation' && !queue && !isLoading ? 'published' : tab;

  const tabs: TabOption<Tab>[] = [
    { value: 'published', label: '资源库' },
    { value: 'mine', label: '我的投稿' },
    ...(queue ? [{ value: 'moderation' as const, label: waiting > 0 ? `审核与举报 (${waiting})` : '审核与举报' }] : []),
  ];
  // What was typed or chosen in one tab stays while another is looked at.
  const panel = (of: Tab) => ({
    role: 'tabpanel',
    id: `library-panel-${of}`,
    'aria-labelledby': `library-tab-${of}`,
    hidden: Boolean(error) || shown !== of,
  });

  // All three panels stay mounted and are only hidden. An error hides every one of them and leaves
  // the tabs and the refresh button in reach.
  return (
    <>
      <Sheet>
        <SheetHead title="资源共享" description="仅本圈在册成员可见。投稿先进入审核，通过后才会开放下载。">
          <IconButton label="刷新资源" disabled={isLoading || writes.isBusy} onClick={() => void lists.reload()}>
            <RefreshCw />
          </IconButton>
        </SheetHead>
        <Tabs
          id="library"
          tabs={tabs}
          value={shown}
          onChange={setTab}
          ariaLabel="资源栏目"
          className="-mb-px px-5 max-md:px-4"
        />
      </Sheet>
      {error && <StatusPanel tone="error" title={error} className="max-md:mx-4" />}
      <div {...panel('published')}>
        <PublishedTab
          circleId={circleId}
          lists={lists}
          writes={writes}
          filter={{ search, category }}
          onSearch={setSearch}
          onCategory={setCategory}
          onContribute={() => setTab('mine')}
        />
      </div>
      <div {...panel('mine')}>
        <OwnTab circleId={circleId} lists={lists} writes={writes} onSaved={() => setTab('mine')} />
      </div>
      <div {...panel('moderation')}>
        <ModerationTab
          circleId={circleId}
          userId={userId}
          lists={lists}
          writes={writes}
          isShown={shown === 'moderation'}
        />
      </div>
    </>
  );
}
