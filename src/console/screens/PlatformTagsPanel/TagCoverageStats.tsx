import { classNames } from '#core/kit/class-names.ts';
import type { TagCoverageOverview } from '../../contract/people.ts';
import { countText } from '../../model/people-texts.ts';
import { shareText, type TagSelection } from './tag-selection.ts';

const cell = '-mt-px -ml-px min-h-20 min-w-0 border-line-strong border-t border-l border-dashed px-4 py-3 text-left';

export function TagCoverageStats({
  totals,
  selection,
  onSelect,
}: {
  totals: TagCoverageOverview['totals'];
  selection: TagSelection | null;
  onSelect: (selection: TagSelection) => void;
}) {
  const figure = (label: string, count: number) => (
    <>
      <span className="block text-ink-2 text-small">{label}</span>
      <span className="block font-semibold text-figure text-ink">{countText(count)}</span>
    </>
  );
  const choice = (scope: 'tagged' | 'untagged', label: string, count: number) => (
    <button
      type="button"
      aria-label={`查看${label}`}
      aria-pressed={selection?.scope === scope}
      onClick={() => onSelect({ scope })}
      className={classNames(
        cell,
        'transition-colors hover:bg-sunken focus-visible:-outline-offset-2 aria-pressed:bg-primary-soft',
      )}
    >
      {figure(label, count)}
      <span className="block text-ink-3 text-note">占全体 {shareText(count, totals.users)}</span>
    </button>
  );
  return (
    <section aria-label="标签覆盖统计">
      <div className="grid grid-cols-4 overflow-hidden rounded-sheet border border-line max-md:grid-cols-2">
        <div className={cell}>{figure('有效用户', totals.users)}</div>
        {choice('tagged', '已标记用户', totals.taggedUsers)}
        {choice('untagged', '未标记用户', totals.untaggedUsers)}
        <div className={cell}>{figure('当前标签种数', totals.tags)}</div>
      </div>
      <p className="mt-2 text-ink-3 text-note">
        占比 = 当前标签用户数 ÷
        全部有效用户数，搜索不改变分母。沿用用户列表口径，排除学生、内部、停用和合并账号，不表示账号已完成验证。同一用户可有多个标签，跨标签人数不能相加。同名标签忽略大小写与首尾空格合并；无有效用户的标签不展示。
        {totals.users === 0 ? '当前分母为 0，占比显示“—”。' : null}
      </p>
    </section>
  );
}
