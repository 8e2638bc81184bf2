/*
 * Takes a name and searches existing circles while it is being typed. The text itself belongs to
 * the parent; only the search results are held here. A match with a circle is opened, a match
 * without one lends its name, and both the next button and the Enter key lead on through goOn.
 */
import { ArrowRight } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { PageShell } from '#core/kit/PageShell.tsx';
import { SearchBox } from '#core/kit/SearchBox.tsx';
import { Sheet, SheetPart } from '#core/kit/Sheet.tsx';
import { useNewestAnswer } from '#core/request/use-newest-answer.ts';
import { searchCircles } from '../../client/circle-api.ts';
import {
  type CircleSearch,
  type CircleSearchResult,
  LONGEST_CIRCLE_NAME,
  SHORTEST_CIRCLE_NAME,
} from '../../contract/circles.ts';

/**
 * Milliseconds without a change in the keyword before a search is sent.
 */
const PAUSE_MS = 300;
/**
 * One shared object for the start, for short keywords and for failures. Setting it again when it
 * is already the state causes no new render; it must not be mutated.
 */
const NOTHING: CircleSearch = { results: [], hasMore: false };

/** Looks for the name among the circles that exist, before one is founded under it. */
export function NameStep({
  name,
  onName,
  disabled,
  onOpen,
  onNext,
}: {
  name: string;
  onName: (name: string) => void;
  disabled: boolean;
  onOpen: (circleId: string) => void;
  onNext: () => void;
}) {
  const [{ results, hasMore }, setFound] = useState(NOTHING);
  const ask = useNewestAnswer();
  // The effect depends on the trimmed text, so a space typed at the end starts no new search.
  const keyword = name.trim();
  const isLongEnough = keyword.length >= SHORTEST_CIRCLE_NAME;

  useEffect(() => {
    if (keyword.length < SHORTEST_CIRCLE_NAME) {
      // Clears the matches of a longer keyword once the text has become too short to search for.
      setFound(NOTHING);
      return;
    }
    // Each change clears the timer before it. With keys at 0 and 200 ms, the first timer is
    // cancelled and one search goes out at 500 ms.
    const timer = setTimeout(async () => {
      // Has to be taken before the request. The cleanup stops only a timer that has not fired, so
      // a slow answer to an earlier search must be recognised here and dropped.
      const isNewest = ask();
      // A failed search counts as no matches, since it is only a help and should not hold up the
      // form.
      const found = await searchCircles({ keyword }).catch(() => NOTHING);
      if (isNewest()) setFound(found);
    }, PAUSE_MS);
    return () => clearTimeout(timer);
  }, [keyword, ask]);

  // Only a row that has both an organisation and an id can be opened. Any other one fills in its
  // name and closes the list; if that name differs from the keyword, the effect then searches for
  // it.
  function pick({ id, hasOrg, name: found }: CircleSearchResult) {
    if (hasOrg && id) return onOpen(id);
    onName(found);
    setFound(NOTHING);
  }

  function skip() {
    onName('');
    onNext();
  }

  // Stores the trimmed name, so spaces at the ends do not go along. A name below the minimum is
  // left as typed; its length is checked in the next step.
  function goOn() {
    if (isLongEnough) onName(keyword);
    onNext();
  }

  return (
    <PageShell
      title="创建学校圈或团队"
      description="先找找已有圈子；点开已建圈可查看和申请，未建圈的名称可以直接使用。"
      className="mx-auto max-w-180"
    >
      <Sheet>
        <form
          className="px-5 py-5 max-md:px-4"
          onSubmit={(event) => {
            // Keeps the browser from submitting the form itself, which would reload the page and
            // lose the entry.
            event.preventDefault();
            goOn();
          }}
        >
          <SearchBox
            value={name}
            onChange={onName}
            placeholder="可输入所在团队名称或学校名称"
            maxLength={LONGEST_CIRCLE_NAME}
            disabled={disabled}
            className="w-full [&_input]:h-11 [&_input]:text-lead"
          />
        </form>
        {isLongEnough && results.length > 0 && (
          <SheetPart>
            <h2 className="text-ink-3 text-note">搜索匹配</h2>
            <ul className="mt-2 grid gap-2 md:grid-cols-2">
              {results.map((row, index) => (
                <li key={row.id ?? `${row.name} ${index}`}>
                  <button
                    type="button"
                    disabled={disabled}
                    onClick={() => pick(row)}
                    className="flex min-h-11 w-full flex-wrap items-center gap-x-3 rounded-control border border-line-strong px-3 py-1.5 text-left transition-colors hover:bg-sunken"
                  >
                    <span className="min-w-0 flex-1 font-semibold text-ink wrap-anywhere">{row.name}</span>
                    <span className="text-ink-3 text-note">
                      {row.hasOrg ? '已建圈 · 点开查看' : '尚未建圈 · 使用此名称'}
                    </span>
                  </button>
                </li>
              ))}
            </ul>
            {hasMore && (
              <p role="status" className="mt-2 text-small">
                结果较多，这里只显示了一部分。没看到你的学校时，请输入更完整的名称。
              </p>
            )}
          </SheetPart>
        )}
        <SheetPart className="flex justify-end gap-2">
          <Button variant="secondary" disabled={disabled} onClick={skip}>
            跳过
          </Button>
          <Button disabled={disabled} onClick={goOn}>
            下一步（1/2）
            <ArrowRight />
          </Button>
        </SheetPart>
      </Sheet>
    </PageShell>
  );
}
