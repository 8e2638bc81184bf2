/*
 * Lets a signed-in visitor search for schools by name and region and shows each hit as a card. A
 * search runs on Enter or a press of the button, not while typing or choosing a region. It sends
 * the trimmed keyword with the chosen region names, and the answer lands in `found` and `message`,
 * from which the page draws either the list or a panel. Requests may overlap, so an answer is
 * dropped unless it belongs to the newest search, while a counter keeps the loading panel up until
 * the last one has ended.
 */
import { Search } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Link } from 'react-router';
import { Button, buttonLook } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { isComposing } from '#core/kit/is-composing.ts';
import { PageShell } from '#core/kit/PageShell.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { messageOf } from '#core/request/errors.ts';
import { useNewestAnswer } from '#core/request/use-newest-answer.ts';
import { searchCircles } from '../../client/circle-api.ts';
import type { CircleSearch, CircleSearchResult } from '../../contract/circles.ts';
import { regionText } from '../../model/region-text.ts';
import { RegionSelect } from '../../parts/RegionSelect.tsx';
import { SignedInOnly } from '../../parts/SignedInOnly.tsx';
import { useRegionChoice } from '../../parts/use-region-choice.ts';

/** 学校广场: every circle, found by its name. */
export default function SchoolFriends() {
  return (
    <SignedInOnly path="/community/friends" reason="浏览学校圈需要登录课岚网账号">
      <CircleSearchPage />
    </SignedInOnly>
  );
}

/**
 * Also put back after a blank or failed search: with no results left, the page falls through to
 * the panel that shows `message`.
 */
const NOTHING: CircleSearch = { results: [], hasMore: false };

function CircleSearchPage() {
  const region = useRegionChoice();
  const [keyword, setKeyword] = useState('');
  const [found, setFound] = useState<CircleSearch>(NOTHING);
  // Seen only while there are no results, so it serves as first hint, empty-result text and error
  // text alike.
  const [message, setMessage] = useState('输入团队或学校名称开始搜索');
  // A count rather than a flag: with two searches running it is 2, and the first to end leaves 1,
  // so the page still shows loading.
  const [searches, setSearches] = useState(0);
  const ask = useNewestAnswer();
  const { loadProvinces } = region;
  // `void` makes the effect return undefined, since React takes a returned value for a cleanup
  // function.
  useEffect(() => void loadProvinces(), [loadProvinces]);

  async function search() {
    const name = keyword.trim();
    // The turn is taken before the check for a blank name, so that a blank search also counts as
    // newer than a request still under way.
    const isNewest = ask();
    if (!name) {
      isNewest();
      setFound(NOTHING);
      setMessage('请输入团队或学校名称后再搜索');
      return;
    }
    setSearches((running) => running + 1);
    try {
      const answer = await searchCircles({ keyword: name, ...region.names });
      // An older answer arriving late must not replace what a newer search has shown. The
      // `finally` below runs on this return too, so the count still goes down.
      if (!isNewest()) return;
      setFound(answer);
      // Set with each accepted answer, even one with results, because the page shows it only when
      // the list is empty.
      setMessage('未找到匹配的团队，试试调整筛选条件');
    } catch (error) {
      if (!isNewest()) return;
      setFound(NOTHING);
      setMessage(messageOf(error, '搜索失败，请稍后重试'));
    } finally {
      setSearches((running) => running - 1);
    }
  }

  const isSearching = searches > 0;
  const results = found.results.map((row, index) => (
    // A school may stand there twice, as two branches do.
    <li key={row.id ?? `${row.name} ${index}`}>
      <CircleCard row={row} />
    </li>
  ));
  return (
    <PageShell title="学校广场" description="发现身边的教师团队，加入一起协作">
      <search className="grid grid-cols-[repeat(3,minmax(0,1fr))_minmax(0,2fr)_auto] items-end gap-3 rounded-sheet border border-line bg-sheet px-5 py-4 max-lg:grid-cols-3 max-md:grid-cols-2 max-md:rounded-none max-md:border-x-0 max-md:px-4">
        <RegionSelect region={region} level="province" none="全部省份" className="max-md:col-span-2" />
        <RegionSelect region={region} level="city" none="全部城市" />
        <RegionSelect region={region} level="district" none="全部区县" />
        <Field label="搜索" className="max-lg:col-span-2 max-md:col-span-2">
          <TextInput
            type="search"
            placeholder="搜索团队或学校名称"
            maxLength={100}
            value={keyword}
            onChange={(event) => setKeyword(event.target.value)}
            onKeyDown={(event) => {
              // While an input method is composing, Enter confirms the characters being typed, so
              // it must not start a search.
              if (event.key === 'Enter' && !isComposing(event)) void search();
            }}
          />
        </Field>
        <Button loading={isSearching} loadingText="搜索中…" onClick={search} className="max-md:col-span-2">
          搜索
        </Button>
      </search>
      {isSearching ? (
        <StatusPanel tone="loading" title="加载中…" />
      ) : results.length > 0 ? (
        <>
          <ul className="grid gap-4 max-md:gap-2 max-md:px-4 md:grid-cols-2 xl:grid-cols-3">{results}</ul>
          {found.hasMore && (
            <p role="status" className="text-center text-small max-md:px-4">
              结果较多，这里只显示了一部分。没看到你的学校时，请输入更完整的名称，或选择地区。
            </p>
          )}
        </>
      ) : (
        <StatusPanel
          title={message}
          illustration={<Search className="size-10 text-ink-3" />}
          action={
            <Link to="/community/create" className={buttonLook('secondary')}>
              创建团队
            </Link>
          }
        />
      )}
    </PageShell>
  );
}

/** A school that has no circle yet can be read, not opened. */
function CircleCard({ row }: { row: CircleSearchResult }) {
  // Both are needed for a link: without an id the path would end in `null`.
  const isThere = row.hasOrg && row.id !== null;
  const place = regionText(row);
  const look = 'flex min-h-20 items-center gap-3 rounded-sheet border border-line bg-sheet px-5 py-3';
  const content = (
    <>
      <span className="min-w-0 flex-1">
        <span className="block truncate font-semibold text-ink text-lead">{row.name}</span>
        {place && <span className="block truncate text-note">{place}</span>}
      </span>
      <StatusBadge tone={isThere ? 'success' : 'muted'}>{isThere ? '已建团队' : '暂未建团队'}</StatusBadge>
    </>
  );
  if (!isThere) return <div className={look}>{content}</div>;
  return (
    <Link to={`/community/circle/${row.id}`} className={`${look} transition-colors hover:bg-sunken`}>
      {content}
    </Link>
  );
}
