/*
 * Lists the follow-ups of a class in foldable buckets by due date, under three figures and the
 * controls for search and status. The page owns the search, the status and the selection and
 * passes in the items already filtered and sorted; here they are only divided. The figures count
 * all that is loaded, while the buckets hold only what is shown. Each bucket keeps for itself
 * whether it is open.
 */
import type { UseQueryResult } from '@tanstack/react-query';
import { ChevronDown } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Figure, FigureGrid } from '#core/kit/FigureGrid.tsx';
import { SearchBox } from '#core/kit/SearchBox.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { ListSkeleton } from '#core/kit/Skeleton.tsx';
import { Tag } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { messageOf } from '#core/request/errors.ts';
import { ServiceErrorPanel } from '#core/request/ServiceErrorPanel.tsx';
import type { FollowupStatus, StudentFollowup } from '../../contract/followups.ts';
import {
  BUCKET_LABELS,
  type FollowupBucket,
  followupBucket,
  followupDueLabel,
  isFollowupOverdue,
  STATUS_LABELS,
} from '../../model/followups.ts';
import { NameBadge } from './badges.tsx';

/**
 * The as const keeps the two values literal, so the options fit FollowupStatus and not just any
 * string.
 */
const STATUS_OPTIONS = (['IN_PROGRESS', 'DONE'] as const).map((value) => ({ value, label: STATUS_LABELS[value] }));
/**
 * The order on screen. An item whose bucket were missing from this list would not be drawn at all.
 */
const BUCKETS: FollowupBucket[] = ['overdue', 'today', 'future', 'closed'];

/**
 * Shared with the page, which looks up the card by this id to give it the focus when the panel
 * closes. Without an id only the prefix is left.
 */
export const cardId = (followupId = '') => `followup-${followupId}`;

interface QueueProps {
  /**
   * Looked at before load: without a class there are no follow-ups to wait for.
   */
  classes: UseQueryResult<ClassRecord[]>;
  /**
   * All items of the class, of either status. The figures are counted from these.
   */
  load: UseQueryResult<StudentFollowup[]>;
  today: string;
  /** In their order. */
  shown: readonly StudentFollowup[];
  /**
   * Undefined while the form for a new item is open or the panel is closed, so that no card looks
   * selected then.
   */
  selectedId: string | undefined;
  status: FollowupStatus;
  onStatusChange: (status: FollowupStatus) => void;
  search: string;
  onSearchChange: (search: string) => void;
  onSelect: (id: string) => void;
}

/** What is to be done for the class, the most urgent first. */
export function FollowupQueue(props: QueueProps) {
  const { load, today, status, onStatusChange, search, onSearchChange } = props;
  // Counts the loaded items, not the shown ones: if a search hides the only overdue item, the
  // figure still says 1. Before anything is loaded the result is undefined, which is drawn as a
  // dash and not as 0.
  const count = (bucket: FollowupBucket) => load.data?.filter((item) => followupBucket(item, today) === bucket).length;
  const overdue = count('overdue');
  // A failed reload is told above the list, because the older items are still there to work with.
  // A first load that fails has nothing to show and is left to QueueContent.
  return (
    <section aria-label="事项总览" className="flex flex-col gap-4 max-md:gap-2">
      <FigureGrid columns={3}>
        <Figure label="逾期" value={<span className={overdue ? 'text-warn' : undefined}>{overdue ?? '—'}</span>} />
        <Figure label="今天" value={count('today') ?? '—'} />
        <Figure label="未来" value={count('future') ?? '—'} />
      </FigureGrid>
      <Sheet>
        <SheetHead title="事项">
          <SearchBox
            value={search}
            onChange={onSearchChange}
            placeholder="搜索学生、首字母或事项"
            className="w-60 max-md:w-full"
          />
          <Segmented
            ariaLabel="事项状态筛选"
            options={STATUS_OPTIONS}
            value={status}
            onChange={onStatusChange}
            className="max-md:w-full"
          />
        </SheetHead>
        {load.isRefetchError && (
          <div className="px-5 pb-3 max-md:px-4">
            <ServiceErrorPanel
              compact
              error={load.error}
              fallbackMessage="跟进事项暂时不可用，请稍后重试。"
              retryLabel="重试"
              onRetry={load.refetch}
            />
          </div>
        )}
        <QueueContent {...props} />
      </Sheet>
    </section>
  );
}

/**
 * The order of the checks matters: trouble with the classes first, then with the load, then
 * waiting, then an empty result. Each return lets the code below count on what it has ruled out.
 */
function QueueContent({ classes, load, today, shown, selectedId, status, search, onSelect }: QueueProps) {
  const place = 'm-5 mt-0 max-md:m-4 max-md:mt-0';
  if (classes.isError) {
    return (
      <StatusPanel
        tone="error"
        title="暂时无法读取班级信息"
        description={messageOf(classes.error, '暂时无法读取班级信息。')}
        action={
          <Button variant="secondary" onClick={() => classes.refetch()}>
            重试
          </Button>
        }
        className={place}
      />
    );
  }
  // While the classes are still loading their data is undefined, so this does not match and the
  // skeleton further down is shown.
  if (classes.data?.length === 0) {
    return (
      <StatusPanel
        title="当前账号暂无可用班级"
        description="组织班级请联系管理员分配；个人班级可自行创建并导入学生。"
        className={place}
      />
    );
  }
  // Only without data does the error take the place of the list. After a failed reload the older
  // items go on to the buckets.
  if (load.isError && !load.data) {
    return (
      <div className={place}>
        <ServiceErrorPanel
          error={load.error}
          fallbackMessage="跟进事项暂时不可用，请稍后重试。"
          retryLabel="重试"
          onRetry={load.refetch}
        />
      </div>
    );
  }
  if (!load.data) {
    return (
      <section aria-label="正在读取跟进事项" className="px-5 pb-3 max-md:px-4">
        <ListSkeleton rows={5} />
      </section>
    );
  }
  if (shown.length === 0) {
    // Only an empty search among the items in progress means that nothing is left to do. A search
    // of mere spaces counts as empty.
    const isAllDone = status === 'IN_PROGRESS' && search.trim() === '';
    return (
      <StatusPanel
        title={isAllDone ? '当前没有进行中的事项' : '没有匹配的事项'}
        description={isAllDone ? '可以新建一件需要持续关注的事务。' : '可以调整搜索词或状态筛选。'}
        className={place}
      />
    );
  }
  // filter keeps the order of the shown items within each bucket, and an empty bucket gets no
  // heading. The future starts closed unless there is a search or nothing else to see: with 2
  // overdue and 5 future items 5 is not 7, so it is closed; with the 5 alone it is open.
  return BUCKETS.map((bucket) => {
    const items = shown.filter((item) => followupBucket(item, today) === bucket);
    if (items.length === 0) return null;
    return (
      <Bucket
        key={bucket}
        bucket={bucket}
        count={items.length}
        initiallyOpen={bucket !== 'future' || search.trim() !== '' || items.length === shown.length}
        holdsSelected={items.some(({ id }) => id === selectedId)}
      >
        {items.map((item) => (
          <QueueCard
            key={item.id}
            item={item}
            today={today}
            isSelected={item.id === selectedId}
            onSelect={() => onSelect(item.id)}
          />
        ))}
      </Bucket>
    );
  });
}

function Bucket({
  bucket,
  count,
  initiallyOpen,
  holdsSelected,
  children,
}: {
  bucket: FollowupBucket;
  count: number;
  initiallyOpen: boolean;
  holdsSelected: boolean;
  children: ReactNode;
}) {
  // Undefined until a press or a selection decides. The setter below runs while rendering, which
  // React allows for a component's own state as long as it comes to an end; the check for
  // undefined sees to that. It also lets the teacher close a bucket that holds the selected card,
  // since false is no longer undefined.
  const [isToggledOpen, setOpen] = useState<boolean>();
  // It stays open when another is selected: nothing moves under the pointer.
  if (holdsSelected && isToggledOpen === undefined) setOpen(true);
  // As long as nothing is decided this follows initiallyOpen, so a search opens the future and
  // clearing it closes it again.
  const isOpen = isToggledOpen ?? initiallyOpen;
  const list = useId();
  const label = BUCKET_LABELS[bucket];
  // The list is not rendered while closed, so aria-controls is left out then and does not point to
  // a missing id.
  return (
    <section aria-label={`${label}事项`} className="border-line border-t">
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={isOpen ? list : undefined}
        onClick={() => setOpen(!isOpen)}
        className="flex h-9 w-full items-center gap-2 bg-sunken px-5 text-ink-2 text-note transition-colors hover:text-ink focus-visible:-outline-offset-2 max-md:h-11 max-md:px-4"
      >
        <span className="font-semibold">{label}</span>
        <span className="text-ink-3">{count}</span>
        <ChevronDown className={classNames('ml-auto transition-transform', isOpen && 'rotate-180')} />
      </button>
      {isOpen && (
        <ul id={list} className="divide-y divide-line border-line border-t">
          {children}
        </ul>
      )}
    </section>
  );
}

/**
 * The whole card is one button, so it is built of spans: a button may not hold block elements such
 * as paragraphs. The number of people appears from two on and counts all students of the item.
 */
function QueueCard({
  item,
  today,
  isSelected,
  onSelect,
}: {
  item: StudentFollowup;
  today: string;
  isSelected: boolean;
  onSelect: () => void;
}) {
  const isOverdue = isFollowupOverdue(item, today);
  // React would write a false aria-current out as "false"; undefined leaves the attribute away.
  return (
    <li>
      <button
        id={cardId(item.id)}
        type="button"
        aria-current={isSelected || undefined}
        onClick={onSelect}
        className={classNames(
          'flex w-full items-center gap-3 px-5 py-2.5 text-left transition-colors focus-visible:-outline-offset-2 max-md:px-4',
          isSelected ? 'bg-primary-soft shadow-[inset_3px_0_var(--color-primary)]' : 'hover:bg-sunken',
        )}
      >
        <NameBadge name={item.fullName} warns={isOverdue} className="size-9" />
        <span className="min-w-0 flex-1">
          <span className="flex flex-wrap items-center gap-x-2 gap-y-1">
            <span className="font-semibold text-ink">
              {item.fullName}
              {item.studentIds.length > 1 && ` 等 ${item.studentIds.length} 人`}
            </span>
            {item.tag && <Tag>{item.tag}</Tag>}
            {item.sharedWithClass && <span className="text-ink-3 text-note">同班共享</span>}
          </span>
          <span className="block truncate text-small">{item.description}</span>
        </span>
        <span className={classNames('shrink-0 text-small', isOverdue ? 'text-warn' : 'text-ink-3')}>
          {followupDueLabel(item, today)}
        </span>
      </button>
    </li>
  );
}
