/*
 * Lists the users whom a location filter finds, with a row to narrow or clear that filter and a
 * sheet for one user's details. The filter is not held here: FilterRow hands a new one to
 * onFilter, and it comes back as a prop, from which useLocationUsers reads the matching pages.
 * Rows draws what has been read so far as list rows on a phone and as a table elsewhere. Pressing
 * a user puts the id into state, which opens LocationUserSheet, and closing that sheet sets it
 * back to null.
 */
import { X } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { ListRow, Table } from '#core/kit/Table.tsx';
import { usePhone } from '#core/kit/use-phone.ts';
import { formatMetricNumber, formatShortLocalTime } from '../../../../model/formats.ts';
import type { LocationFilter, LocationUserRow, ProvinceUsers } from '../../../contract/locations.ts';
import { LocationUserSheet } from './LocationUserSheet.tsx';
import { ipSourceLabel, placeLabel, sharedAddresses } from './location-texts.ts';
import { useLocationUsers } from './use-location-users.ts';

/** Every teacher whom the filter finds, also those who have never been observed. */
export function LocationUserList({
  filter,
  regions,
  onFilter,
}: {
  /**
   * May be a new object at each render, since useLocationUsers compares its three values and not
   * the object itself.
   */
  filter: LocationFilter;
  /**
   * Serves only to offer the cities of the chosen province; the rows do not depend on it.
   */
  regions: readonly ProvinceUsers[];
  /**
   * Takes a whole filter and not a patch: {} clears everything, and { province } alone drops the
   * city chosen before.
   */
  onFilter: (filter: LocationFilter) => void;
}) {
  const { list, loadMore } = useLocationUsers(filter);
  const [userId, setUserId] = useState<number | null>(null);
  const { kind, rows, page, message } = list;
  // Stays null until the first page has arrived, so the status line is empty during the first
  // load. The first number counts the rows of all pages read so far, while the totals come from
  // the latest page: after two pages of 50 out of 120 users it tells 100 of 120.
  const count =
    page &&
    `已显示 ${formatMetricNumber(rows.length)} / ${formatMetricNumber(page.totalUsers)} 人 · 已观测 ${formatMetricNumber(page.observedUsers)} 人`;
  // While a further page loads the kind is 'more' and not 'loading', so the rows stay and only the
  // button is paused. An error shows its message in place of the rows and hides the footer, also
  // when earlier pages had been read.
  return (
    <Sheet aria-label="完整用户列表">
      <SheetHead
        title="完整用户列表"
        description="点击用户查看账号详情与最近一次 IP 观测；默认显示全部有效注册用户，尚未采集位置的账号也会保留。同一 IP 的多个用户可能来自同一单位网络或运营商共享出口。"
      >
        <span role="status" className="text-small">
          {count}
        </span>
      </SheetHead>
      {filter.province || filter.region ? <FilterRow filter={filter} regions={regions} onFilter={onFilter} /> : null}
      {kind === 'loading' || kind === 'error' || rows.length === 0 ? (
        <SheetPart>
          <p
            role={kind === 'error' ? 'alert' : 'status'}
            className={`py-6 text-center text-small ${kind === 'error' ? 'text-bad' : 'text-ink-3'}`}
          >
            {kind === 'loading' ? '正在加载完整用户列表…' : kind === 'error' ? message : '暂无可展示的用户。'}
          </p>
        </SheetPart>
      ) : (
        <Rows rows={rows} onShow={setUserId} />
      )}
      {kind !== 'error' && page && rows.length > 0 ? (
        <SheetPart className="py-2.5 text-center text-ink-3 text-small">
          {page.hasMore ? (
            <Button variant="secondary" size="sm" paused={kind === 'more'} onClick={loadMore}>
              {kind === 'more' ? '正在加载…' : '加载更多用户'}
            </Button>
          ) : (
            '已加载全部用户'
          )}
        </SheetPart>
      ) : null}
      <LocationUserSheet userId={userId} onClose={() => setUserId(null)} />
    </Sheet>
  );
}

/**
 * The city falls back to '', the value of the option for all cities, so the select has a matching
 * option when no city is set. Picking that option sends { province } without a city. With a region
 * filter there is no province, and only the clear button is drawn.
 */
function FilterRow({
  filter: { province, city = '' },
  regions,
  onFilter,
}: {
  filter: LocationFilter;
  regions: readonly ProvinceUsers[];
  onFilter: (filter: LocationFilter) => void;
}) {
  // The province may come from a link and be absent from the regions. The list of cities is then
  // empty, and the select offers all cities plus the one that the filter names.
  const cities = regions.find((region) => region.province === province)?.cities ?? [];
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-2 px-5 pb-3 text-small max-md:px-4">
      {province ? (
        <>
          <span>
            省份 <b className="ml-1 font-semibold text-ink">{province}</b>
          </span>
          <Select
            small
            aria-label="城市筛选"
            value={city}
            onChange={({ target }) => onFilter(target.value ? { province, city: target.value } : { province })}
            className="w-40"
          >
            <option value="">全部城市</option>
            {cities.map((one) => (
              <option key={one.city} value={one.city}>
                {one.city} · {one.users}
              </option>
            ))}
            {/* A link may name a city that nobody works in any more. */}
            {city && !cities.some((one) => one.city === city) ? <option value={city}>{city} · 0</option> : null}
          </Select>
        </>
      ) : null}
      <Button variant="ghost" size="sm" onClick={() => onFilter({})}>
        <X aria-hidden="true" />
        清除地域筛选
      </Button>
    </div>
  );
}

function Rows({ rows, onShow }: { rows: readonly LocationUserRow[]; onShow: (userId: number) => void }) {
  const phone = usePhone();
  // Counts only the rows loaded so far, so a badge can grow with the next page: two users of one
  // address on the first page and a third on the second turn 2 into 3.
  const shared = sharedAddresses(rows);
  // A user without an address gets 0 and so no badge, and an address of a single user gets none
  // either. The relative position lifts the badge above the stretched press area of the table row,
  // so that the pointer can reach its tooltip.
  const badgeOf = ({ ip }: LocationUserRow) => {
    const users = (ip !== null && shared.get(ip)) || 0;
    return users > 1 ? (
      <StatusBadge data-tooltip="同一公网出口可能对应多个用户" className="relative">
        {users} 个用户
      </StatusBadge>
    ) : null;
  };
  // A phone row has no room for columns, so it leaves out the address, email and source. The time
  // is added only where there is an address, because without one nothing was observed.
  if (phone) {
    return rows.map((user) => (
      <ListRow
        key={user.userId}
        title={user.displayName}
        note={user.ip === null ? placeLabel(user) : `${placeLabel(user)} · ${formatShortLocalTime(user.observedAt)}`}
        onClick={() => onShow(user.userId)}
      >
        {badgeOf(user)}
      </ListRow>
    ));
  }
  // The row is the positioned ancestor of the button's absolute ::after, which is how the press
  // area covers all cells. Positioning a cell or the button itself would shrink that area to it.
  return (
    <Table scroll>
      <thead>
        <tr>
          <th>用户</th>
          <th>IP</th>
          <th>省市</th>
          <th>最近观测</th>
          <th>来源</th>
        </tr>
      </thead>
      <tbody>
        {rows.map((user) => (
          <tr key={user.userId} className="relative *:whitespace-nowrap *:py-1.5">
            <td>
              {/* The whole row can be pressed. */}
              <button
                type="button"
                onClick={() => onShow(user.userId)}
                className="block text-left outline-none after:absolute after:inset-0 focus-visible:after:outline-2 focus-visible:after:outline-focus focus-visible:after:-outline-offset-2"
              >
                <span className="block max-w-56 truncate font-semibold text-ink">{user.displayName}</span>
                <span className="block text-ink-3 text-note">{user.email}</span>
              </button>
            </td>
            <td>
              <span className="flex items-center gap-2">
                {user.ip === null ? '未采集' : <code className="font-mono text-small">{user.ip}</code>}
                {badgeOf(user)}
              </span>
            </td>
            <td>{placeLabel(user)}</td>
            <td>{formatShortLocalTime(user.observedAt)}</td>
            <td>{ipSourceLabel(user.source, user.ip !== null)}</td>
          </tr>
        ))}
      </tbody>
    </Table>
  );
}
