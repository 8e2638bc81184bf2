/*
 * Draws one row per day with a thin bar for each kind of count and the same counts in words. The
 * lengths come from barsOf, which measures all days on one scale, so bars can be compared between
 * days. Legend and bars take their colours from the same table.
 */
import { classNames } from '#core/kit/class-names.ts';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import type { InvitationDay } from '../../contract/referrals.ts';
import { barsOf } from './invitation-texts.ts';

/**
 * The keys must cover the kinds that barsOf yields, since each bar looks up its colour by kind.
 * Their order is the order of the legend.
 */
const KINDS = {
  claimed: { label: '认领', color: 'bg-chart-2' },
  effective: { label: '有效', color: 'bg-chart-1' },
  paid: { label: '首次付费', color: 'bg-chart-3' },
};

/** The latest days stand at the end: they are seen first. */
const showEnd = (box: HTMLElement | null) => box?.scrollTo(0, box.scrollHeight);

/**
 * The ref callback stands outside the component to keep its identity: an inline one would be new
 * at each render, React would call it again, and a reader who had scrolled up would be thrown back
 * to the end.
 */
export function InvitationTrendChart({ trend }: { trend: readonly InvitationDay[] }) {
  // Slicing the date at 5 drops the year: 2026-09-01 shows as 09-01.
  return (
    <Sheet>
      <SheetHead title="裂变趋势" description="按北京时间统计认领、有效邀请和首次付费">
        <p className="flex gap-4 text-note">
          {Object.values(KINDS).map(({ label, color }) => (
            <span key={label} className="flex items-center gap-1.5">
              <span aria-hidden="true" className={classNames('size-2 rounded-[2px]', color)} />
              {label}
            </span>
          ))}
        </p>
      </SheetHead>
      <SheetPart ref={showEnd} className="max-h-96 overflow-y-auto">
        <ol className="flex flex-col gap-2">
          {barsOf(trend).map(({ day, bars }) => (
            <li
              key={day.date}
              aria-label={`${day.date} 认领 ${day.claimed}，有效 ${day.effective}，付费 ${day.paid}`}
              className="grid grid-cols-[3rem_minmax(0,1fr)_12rem] items-center gap-3 text-note max-md:grid-cols-[2.5rem_minmax(0,1fr)_9.5rem]"
            >
              <span>{day.date.slice(5)}</span>
              <span aria-hidden="true" className="flex flex-col gap-px rounded-[2px] bg-sunken">
                {bars.map(({ kind, length }) => (
                  <span key={kind} className={classNames('h-1', KINDS[kind].color)} style={{ width: `${length}%` }} />
                ))}
              </span>
              <span className="text-right text-ink-3">
                {day.claimed} 认领 · {day.effective} 有效 · {day.paid} 付费
              </span>
            </li>
          ))}
        </ol>
      </SheetPart>
    </Sheet>
  );
}
