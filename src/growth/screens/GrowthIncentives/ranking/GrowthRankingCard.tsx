/*
 * Draws the ranking of a class as a card: a switch for the measure, a row of chips for the period,
 * and below them either one sentence or the ordered list. Measure and period belong to the caller,
 * so a press only reports the new value, and the next render hands it to useRanking. That hook
 * returns the rows already sorted, together with its loading, failure and data flags. The list is
 * drawn only when none of these calls for a sentence, so the two never stand together.
 */
import { Medal, Trophy } from 'lucide-react';
import { Chip } from '#core/kit/Chip.tsx';
import { chainWheel } from '#core/kit/chain-wheel-scroll.ts';
import { classNames } from '#core/kit/class-names.ts';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { nameBesideNumber } from '#roster/model/student-names.ts';
import {
  type RankingMode,
  type RankingPeriod,
  RankingPeriods,
  rankingPeriodDescription,
} from '../../../model/ranking.ts';
import type { GrowthPage } from '../use-growth-page.ts';
import { useRanking } from './use-ranking.ts';

/**
 * The values stay literal types rather than string, so that what is picked can be passed on as a
 * RankingMode.
 */
const MODES = [
  { value: 'growth', label: '成长值' },
  { value: 'beans', label: '星粒' },
] as const;

/**
 * Looked up by position in the ranking, so the order of the entries is the order of the places.
 * Their number decides how many rows are decorated, and the card's description speaks of the first
 * three, so both change together.
 */
const PodiumBadges = [
  { label: '冠军', Mark: Trophy, tone: 'text-chart-2', ground: 'bg-chart-2/15', row: 'bg-chart-2/5' },
  { label: '亚军', Mark: Medal, tone: 'text-chart-8', ground: 'bg-chart-8/20', row: 'bg-chart-8/5' },
  { label: '季军', Mark: Medal, tone: 'text-chart-7', ground: 'bg-chart-7/15', row: 'bg-chart-7/5' },
];

/** The class by growth value or 星粒, in all or within a period. */
export function GrowthRankingCard({
  page,
  mode,
  period,
  onModeChange,
  onPeriodChange,
}: {
  page: GrowthPage;
  mode: RankingMode;
  period: RankingPeriod;
  onModeChange: (mode: RankingMode) => void;
  onPeriodChange: (period: RankingPeriod) => void;
}) {
  const ranking = useRanking(page, mode, period);
  // Whatever is not 'growth' counts as 星粒, here and again where the row picks its number; a
  // further mode has to be added in both places.
  const unit = mode === 'growth' ? '成长值' : '星粒';
  // The first match wins. Loading and failure are tested before emptiness, because in both cases
  // the balances may be empty too and the teacher would be told to import students. With data the
  // last arm gives false, which lets the list be drawn.
  const words = ranking.isLoading
    ? '正在加载成长排行…'
    : ranking.hasFailed
      ? '成长排行暂时不可用，请点击页面上方“重试”。'
      : ranking.balances.length === 0
        ? '导入学生后即可开始评价。'
        : !ranking.hasData && '这个时间段还没有成长记录。';
  return (
    <Sheet className="flex min-h-0 flex-col *:shrink-0">
      <SheetHead title="成长排行" description={`${rankingPeriodDescription(period)}，前三名会显示特殊标识。`}>
        <Segmented size="sm" ariaLabel="排行指标" options={MODES} value={mode} onChange={onModeChange} />
      </SheetHead>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form */}
      <div
        role="group"
        aria-label="排行时间范围"
        className="flex shrink-0 flex-wrap gap-1 px-5 pb-3 max-md:gap-2 max-md:px-4"
      >
        {RankingPeriods.map(({ value, label }) => (
          <Chip key={value} pressed={value === period} onClick={() => onPeriodChange(value)}>
            {label}
          </Chip>
        ))}
      </div>
      {words ? (
        <p className="border-line border-t px-5 py-4 text-ink-3 text-small max-md:px-4">{words}</p>
      ) : (
        <ol
          ref={chainWheel}
          // biome-ignore lint/a11y/noNoninteractiveTabindex: so that it scrolls by keyboard
          tabIndex={0}
          aria-label="成长排行"
          className="kit-rows max-h-[570px] min-h-0 shrink! overflow-y-auto border-line border-t focus-visible:-outline-offset-2"
        >
          {ranking.ranked.map(({ studentId, studentNo, fullName, growthValueBalance, beanBalance }, index) => {
            // The place is the index in the sorted list: 0, 1 and 2 find a badge, while 3 finds
            // undefined and shows the plain number 4. Equal balances still get different places,
            // as no row is compared with the one before it.
            const podium = PodiumBadges[index];
            return (
              <li
                key={studentId}
                className={classNames(
                  'flex min-h-10 items-center gap-2 border-line border-b px-5 py-1.5 text-note last:border-b-0 max-md:px-4',
                  podium?.row,
                )}
              >
                <span className="w-12 shrink-0">
                  {podium ? (
                    <span
                      data-tooltip={podium.label}
                      className={classNames(
                        'inline-flex h-5 items-center gap-1 rounded-stamp px-1 font-semibold text-badge text-ink',
                        podium.ground,
                      )}
                    >
                      <podium.Mark className={classNames('size-3.5', podium.tone)} />
                      {podium.label}
                    </span>
                  ) : (
                    <span className="pl-2 text-ink-3">{index + 1}</span>
                  )}
                </span>
                <span className="kit-name text-body text-ink">{nameBesideNumber({ fullName, studentNo })}</span>
                <span className="shrink-0 text-ink-3">{studentNo || '暂无学号'}</span>
                <span className="ml-auto shrink-0 text-ink-3">
                  <strong className="font-semibold text-body text-ink">
                    {mode === 'growth' ? growthValueBalance : beanBalance}
                  </strong>{' '}
                  {unit}
                </span>
              </li>
            );
          })}
        </ol>
      )}
    </Sheet>
  );
}
