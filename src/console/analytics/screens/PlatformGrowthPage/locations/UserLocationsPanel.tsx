/*
 * Brings together the counts by region, the map, the province ranking and the user list around one
 * filter kept in the address. filterIn reads that filter from the parameters at each render, and
 * presses in any part go through setFilter back into the address. The counts, map and ranking draw
 * their numbers from `overview`, whatever the filter is; only the user list reads its rows by it.
 */
import { MapPin } from 'lucide-react';
import { classNames } from '#core/kit/class-names.ts';
import { ErrorBoundary } from '#core/kit/ErrorBoundary.tsx';
import { InfoHint } from '#core/kit/InfoHint.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { Spinner } from '#core/kit/Spinner.tsx';
import { lazy } from '#core/lazy.tsx';
import { formatMetricNumber } from '../../../../model/formats.ts';
import type { LocationFilter, LocationRegion, UserLocationOverview } from '../../../contract/locations.ts';
import { useAddressFilters } from '../../../parts/use-address-filters.ts';
import { LocationUserList } from './LocationUserList.tsx';
import { filterIn } from './location-texts.ts';
import { ProvinceRanking } from './ProvinceRanking.tsx';

/**
 * The dynamic import keeps the map's code out of the modules loaded up front. The placeholder has
 * a fixed height, so the panel already holds room for the map while it loads.
 */
const ChinaMap = lazy(
  async () => (await import('../china-map/PlatformChinaMap.tsx')).PlatformChinaMap,
  <p role="status" className="flex h-[300px] items-center justify-center gap-2 text-ink-3 text-small md:h-[388px]">
    <Spinner />
    正在加载中国地图…
  </p>,
);

/**
 * `count` names the field of the overview that holds the cell's number. Its type also admits
 * fields that are no numbers, such as `regions`, and the cast where it is read hides this, so a
 * new entry must name a numeric field. `region` must be one that filterIn accepts, or pressing the
 * cell would choose nothing.
 */
const REGIONS: { region: LocationRegion; label: string; note: string; count: keyof UserLocationOverview }[] = [
  { region: 'domestic', label: '境内', note: '省份已识别，可归属到国内分布', count: 'domesticUsers' },
  { region: 'overseas', label: '境外', note: '仅统计明确识别为非中国的 IP', count: 'overseasUsers' },
  { region: 'unresolved', label: '未识别', note: '省份未识别，或只有国家级定位结果', count: 'unresolvedUsers' },
];

/** Map, ranking and list show the same choice, which stands in the address. */
export function UserLocationsPanel({ overview }: { overview: UserLocationOverview }) {
  const [parameters, change] = useAddressFilters();
  const filter = filterIn(parameters);
  // Names all three parameters in every change, with null for those not given. Without this,
  // choosing 'overseas' after 山东省 would leave the province in the address, and since filterIn
  // prefers a province, the region would have no effect.
  const setFilter = ({
    province = null,
    city = null,
    region = null,
  }: { [Name in keyof LocationFilter]: string | null }) => change({ province, city, region });
  // Pressing the chosen province again clears the whole filter, its city included. Pressing
  // another one drops the old city, which would not belong to it.
  const toggleProvince = (province: string) => setFilter(province === filter.province ? {} : { province });
  // Each cell draws only its top and left border and is pulled one pixel up and left. The grid
  // cuts off what overflows, so lines remain only between cells, in four columns as well as in
  // two.
  const cell =
    '-mt-px -ml-px min-w-0 border-line-strong border-t border-l border-dashed px-5 py-3 text-left max-md:px-4';

  return (
    <>
      <Sheet aria-label="用户 IP 分布">
        <header className="flex flex-wrap items-center gap-x-2 border-line border-b px-5 py-2.5 max-md:px-4">
          <MapPin aria-hidden="true" className="text-ink-3" />
          <h2 className="font-semibold text-ink text-lead">用户 IP 分布</h2>
          <p className="flex w-full items-center gap-1 text-small">
            只展示每个用户最近一次服务端观测。
            <InfoHint
              label="位置从何而来"
              intro="省市由本机的 IP 归属数据库查得，IP 不会发送给任何外部服务；结果为近似位置。IP 仅对系统管理员开放。"
            />
          </p>
        </header>
        <div className="grid grid-cols-4 overflow-hidden max-md:grid-cols-2">
          <div className={cell}>
            <Count label="已观测" users={overview.totalUsers} />
          </div>
          {REGIONS.map(({ region, label, note, count }) => {
            // filterIn gives a region only when there is no province, so a marked cell and a
            // marked province exclude each other.
            const isChosen = filter.region === region;
            return (
              <button
                key={region}
                type="button"
                aria-pressed={isChosen}
                onClick={() => setFilter(isChosen ? {} : { region })}
                className={classNames(
                  cell,
                  'flex flex-col transition-colors focus-visible:-outline-offset-2',
                  isChosen ? 'bg-primary-soft' : 'hover:bg-sunken',
                )}
              >
                <Count label={label} users={overview[count] as number} />
                <span className="text-note">{note}</span>
              </button>
            );
          })}
        </div>
        <div className="grid grid-cols-2 border-line border-t max-lg:grid-cols-1">
          <div className="min-w-0 border-line-strong border-dashed px-5 py-4 max-md:px-4 lg:border-r">
            <ErrorBoundary title="地图暂时无法显示" description="省份排行与用户列表不受影响，重新加载可再试一次。">
              <ChinaMap
                regions={overview.regions}
                selectedProvince={filter.province}
                onSelectProvince={toggleProvince}
              />
            </ErrorBoundary>
          </div>
          <ProvinceRanking
            regions={overview.regions}
            selectedProvince={filter.province}
            onSelectProvince={toggleProvince}
          />
        </div>
      </Sheet>
      <LocationUserList filter={filter} regions={overview.regions} onFilter={setFilter} />
    </>
  );
}

/**
 * Uses spans drawn as blocks, because it also stands inside the region buttons, where HTML allows
 * no block elements such as p or div.
 */
function Count({ label, users }: { label: string; users: number }) {
  return (
    <>
      <span className="block text-small">{label}</span>
      <span className="block font-semibold text-figure text-ink">{formatMetricNumber(users)}</span>
    </>
  );
}
