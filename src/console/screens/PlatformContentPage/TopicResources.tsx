/*
 * Shows the chosen documents of a topic in their order and, for editors, a search for more. The
 * chosen ids belong to the caller: moving, removing and adding each pass a new array to
 * `onChange`. Search results and titles come from the desk, which also fetches further pages. So a
 * change of the selection needs no request here, whereas searching and loading more do.
 */
import { ArrowDown, ArrowUp, Plus } from 'lucide-react';
import { useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { MOST_TOPIC_RESOURCES } from '../../contract/content.ts';
import { usePlatformAccess } from '../../parts/platform-access.ts';
import type { TopicDesk } from './use-topic-desk.ts';

/** The documents of a topic, in order, and those that it may still take. */
export function TopicResources({
  desk: { found, titles, isBusy, search, loadMore },
  ids,
  onChange,
}: {
  /**
   * `titles` gathers the names from the pages read so far, so a chosen document keeps its name
   * when a later search no longer finds it. An id that was in none of those pages is shown by its
   * id with a request to check it.
   */
  desk: TopicDesk;
  /**
   * The order is that of display, and each id should occur once: ids serve as React keys, and
   * removal filters out every equal one.
   */
  ids: string[];
  onChange: (ids: string[]) => void;
}) {
  const { canEditContent } = usePlatformAccess();
  // Reaches the desk only on submit. Loading more goes on with the query of the last search, so
  // half-typed words do not mix two result lists.
  const [typed, setTyped] = useState('');
  // Documents already chosen are hidden here and not removed from `found`, so one taken off the
  // topic is offered again without a new search.
  const candidates = found.items.filter(({ id }) => !ids.includes(id));
  // Compares what was received, not what is offered. With a total of 50, 40 loaded and 5 of them
  // chosen, 35 candidates are visible and there is still more to load.
  const isWhole = found.loaded >= found.total;

  /** Two neighbours, the second of them at `index`, change their places. */
  const swap = (index: number) =>
    onChange([...ids.slice(0, index - 1), ids[index] ?? '', ids[index - 1] ?? '', ...ids.slice(index + 1)]);

  // The up button passes its own index to `swap`, the down button the next one. For [a, b, c],
  // `swap(2)` joins [a], c, b and an empty rest into [a, c, b]. The index must lie between 1 and
  // the last one; disabling up on the first row and down on the last keeps it there.
  return (
    <>
      <div>
        <h4 className="text-small">已选文档（最多 {MOST_TOPIC_RESOURCES} 份，按此顺序展示）</h4>
        {ids.length === 0 ? <p className="text-ink-3 text-small">还没有选择已发布文档。</p> : null}
        <ol className="divide-y divide-line">
          {ids.map((id, index) => (
            <li key={id} className="flex items-center gap-1 py-1">
              <span className="min-w-0 flex-1 truncate text-ink">
                {index + 1}. {titles[id] ?? `资源 ${id}（请核对是否仍已发布）`}
              </span>
              {canEditContent ? (
                <>
                  <IconButton
                    size="icon-sm"
                    label={`上移第 ${index + 1} 份文档`}
                    disabled={index === 0}
                    paused={isBusy}
                    onClick={() => swap(index)}
                  >
                    <ArrowUp />
                  </IconButton>
                  <IconButton
                    size="icon-sm"
                    label={`下移第 ${index + 1} 份文档`}
                    disabled={index === ids.length - 1}
                    paused={isBusy}
                    onClick={() => swap(index + 1)}
                  >
                    <ArrowDown />
                  </IconButton>
                  <Button
                    once
                    variant="ghost"
                    size="sm"
                    paused={isBusy}
                    onClick={() => onChange(ids.filter((other) => other !== id))}
                  >
                    移除
                  </Button>
                </>
              ) : null}
            </li>
          ))}
        </ol>
      </div>
      {canEditContent ? (
        <div className="flex flex-col gap-2">
          <h4 className="text-small">加入已发布文档</h4>
          <search>
            <form
              className="flex max-w-96 gap-2"
              onSubmit={(event) => {
                // Without this the browser would submit the form itself and load the page anew.
                event.preventDefault();
                // A blank field may be submitted too: the desk trims it and asks with an empty
                // query, as it does for the first list.
                void search(typed);
              }}
            >
              <TextInput
                type="search"
                aria-label="搜索已发布文档"
                placeholder="按标题或字段查找"
                maxLength={100}
                value={typed}
                onChange={(event) => setTyped(event.target.value)}
              />
              <Button type="submit" variant="secondary" paused={isBusy}>
                查找
              </Button>
            </form>
          </search>
          <div className="flex flex-wrap gap-2">
            {candidates.map(({ id, revision }) => (
              <Button
                key={id}
                variant="secondary"
                size="sm"
                className="max-w-full"
                disabled={ids.length >= MOST_TOPIC_RESOURCES}
                paused={isBusy}
                onClick={() => onChange([...ids, id])}
              >
                <Plus />
                <span className="truncate">{revision.title}</span>
              </Button>
            ))}
          </div>
          {found.items.length === 0 && isWhole ? (
            <p className="text-ink-3 text-small">
              {found.query ? '没有符合条件的已发布文档。' : '没有已发布文档；先完成正式文件审核。'}
            </p>
          ) : null}
          {isWhole ? null : (
            <Button variant="ghost" size="sm" className="self-start" paused={isBusy} onClick={loadMore}>
              加载更多资源
            </Button>
          )}
        </div>
      ) : null}
    </>
  );
}
