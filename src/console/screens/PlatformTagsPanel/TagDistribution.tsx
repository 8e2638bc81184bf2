import type { TagCoverageOverview } from '../../contract/people.ts';
import { countText } from '../../model/people-texts.ts';
import { TagPager } from './TagPager.tsx';
import { shareText, type TagSelection } from './tag-selection.ts';

export function TagDistribution({
  overview,
  query,
  selection,
  onSelect,
  onPage,
}: {
  overview: TagCoverageOverview;
  query: string;
  selection: TagSelection | null;
  onSelect: (selection: TagSelection) => void;
  onPage: (offset: number) => void;
}) {
  const { items, matchedTags, totals } = overview;
  const [title, description] = query
    ? ['没有匹配的标签', '请调整关键词；搜索不会改变上方全体统计。']
    : ['当前页暂无标签', '只展示至少有一位有效用户的当前标签。'];
  return (
    <section aria-label="标签分布">
      <h3 className="flex items-baseline gap-2 font-semibold text-ink">
        标签分布
        <span className="font-normal text-ink-3 text-note">
          {query ? `匹配“${query}”` : '全部标签'} · {countText(matchedTags)} 种
        </span>
      </h3>
      {items.length === 0 ? (
        <div className="py-6 text-center text-small">
          <p className="text-ink">{title}</p>
          <p className="text-ink-3">{description}</p>
        </div>
      ) : (
        <ul className="my-2 grid grid-cols-3 gap-2 max-lg:grid-cols-2 max-md:grid-cols-1">
          {items.map(({ key, name, users }) => (
            <li key={key}>
              <button
                type="button"
                aria-label={`查看标签 ${name} 的用户`}
                aria-pressed={selection?.scope === 'tag' && selection.key === key}
                onClick={() => onSelect({ scope: 'tag', key, name })}
                className="flex w-full items-baseline gap-2 rounded-control border border-line px-3 py-2 text-left transition-colors hover:bg-sunken aria-pressed:border-primary aria-pressed:bg-primary-soft"
              >
                <span className="min-w-0 flex-1 truncate text-ink">{name}</span>
                <span className="text-small">{countText(users)} 人</span>
                <span className="text-ink-3 text-note">占全体 {shareText(users, totals.users)}</span>
              </button>
            </li>
          ))}
        </ul>
      )}
      <TagPager label="标签分布" {...overview} onPage={onPage} />
    </section>
  );
}
