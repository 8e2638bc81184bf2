/*
 * Draws the leading provinces as a ranking of buttons, each with a bar, a count and its cities.
 * The order and the numbering are those of `regions`, which nothing here sorts. The choice belongs
 * to the caller: a press only hands over the province's name, and selectedProvince decides which
 * row is marked.
 */
import { classNames } from '#core/kit/class-names.ts';
import { formatMetricNumber } from '../../../../model/formats.ts';
import type { ProvinceUsers } from '../../../contract/locations.ts';
import { citiesText } from '../china-map/province-looks.ts';

/**
 * A chosen province further down than this has no row here, so nothing in the ranking is marked
 * then.
 */
const SHOWN = 8;

export function ProvinceRanking({
  regions,
  selectedProvince,
  onSelectProvince,
}: {
  regions: readonly ProvinceUsers[];
  selectedProvince: string | undefined;
  onSelectProvince: (province: string) => void;
}) {
  // Takes the first region as the largest, so the regions must arrive in descending order for the
  // bars to compare. The floor of 1 avoids dividing zero by zero. With 200 users in first place,
  // 50 users give a bar of 25%, and 4 users would give 2% but are raised to 5% to stay visible.
  const largest = Math.max(1, regions[0]?.users ?? 0);
  return (
    <section aria-label="省份排行" className="py-3">
      <header className="flex items-baseline justify-between px-5 pb-1 text-small max-md:px-4">
        <h3 className="font-semibold text-ink">省份排行</h3>
        <span className="text-note">用户数</span>
      </header>
      {regions.length === 0 ? (
        <p className="py-8 text-center text-ink-3 text-small">暂未解析到中国省市。</p>
      ) : (
        <ol>
          {regions.slice(0, SHOWN).map(({ province, users, cities }, index) => {
            const isChosen = province === selectedProvince;
            return (
              <li key={province}>
                <button
                  type="button"
                  aria-pressed={isChosen}
                  onClick={() => onSelectProvince(province)}
                  className={classNames(
                    'grid w-full grid-cols-[1rem_6.5rem_1fr_3rem] items-center gap-x-3 px-5 py-1.5 text-left transition-colors focus-visible:-outline-offset-2 max-md:px-4',
                    isChosen ? 'bg-primary-soft shadow-[inset_3px_0_var(--color-primary)]' : 'hover:bg-sunken',
                  )}
                >
                  <span className="text-ink-3 text-note">{index + 1}</span>
                  <span className={classNames('truncate text-ink', isChosen && 'font-semibold')}>{province}</span>
                  <span aria-hidden="true" className="h-1.5 overflow-hidden rounded-full bg-sunken">
                    <span
                      className="block h-full rounded-full bg-chart-1"
                      style={{ width: `${Math.max(5, (users / largest) * 100)}%` }}
                    />
                  </span>
                  <span className="text-right text-ink">{formatMetricNumber(users)}</span>
                  <span className="col-start-3 col-end-5 truncate text-note">{citiesText(cities)}</span>
                </button>
              </li>
            );
          })}
        </ol>
      )}
    </section>
  );
}
