/*
 * Shows one countdown on the dashboard as a link to the countdown tool. Three preferences of the
 * owner and the current time go into `countdownCardView`, which picks the countdown; its state is
 * then split into parts for display. Two other faces use the same link: an invitation while the
 * card is switched off, and a request to choose again when the chosen countdown no longer yields a
 * view.
 */
import { CalendarHeart, ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { classNames } from '#core/kit/class-names.ts';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { useSeconds } from '#core/time/use-seconds.ts';
import { CountdownSign } from '../calendar/CountdownSign.tsx';
import { formatCountdownParts } from '../calendar/countdowns.ts';
import type { OwnerId } from '../preferences/browser-copies.ts';
import { usePreference } from '../preferences/use-preference.ts';
import { countdownCardView, daysUntil } from './countdown-card-view.ts';

/** The days until the exam or day that the teacher has chosen. It leads to where she chooses. */
export function CountdownCard({ ownerId }: { ownerId: OwnerId }) {
  const { value: setting } = usePreference(ownerId, 'personal.countdownCard');
  const { value: events } = usePreference(ownerId, 'personal.countdownEvents');
  const { value: presetDates } = usePreference(ownerId, 'personal.countdownPresetDates');
  // Stands before the early returns because React needs the same hooks in the same order on each
  // render. The flag tells it whether the card is switched on.
  const now = useSeconds(setting.enabled);

  if (!setting.enabled) {
    return (
      <CardLink label="设置工作台倒数日卡片">
        <Invitation title="添加倒数日卡片">从高考、中考或自定义倒数日中选择一张显示</Invitation>
      </CardLink>
    );
  }
  const view = countdownCardView(setting, events, presetDates, now);
  if (!view) {
    return (
      <CardLink label="倒数日卡片已失效，去重新选择">
        <Invitation title="选中的倒数日已失效，点击重新选择" />
      </CardLink>
    );
  }
  // Takes the time of day out by name, so `parts` keeps just the days.
  const { hours, minutes, seconds, ...parts } = formatCountdownParts(view.state);
  // With `daysOnly` the text comes from `daysUntil` and may be a word instead of a number;
  // otherwise it is the count of full days, beside the hours, minutes and seconds.
  const days = setting.daysOnly ? daysUntil(view, now) : parts.days;
  // Text that `Number` can't read is a word. It is set smaller and goes without the 天后 that
  // follows a number.
  const isWord = Number.isNaN(Number(days));
  return (
    <CardLink label={`${view.label}倒数日，点击进入倒数日功能`} color={view.color}>
      <CountdownSign emoji={view.emoji} color={view.color} className="size-7 shrink-0" />
      <span className="min-w-0 flex-1">
        <span className="flex items-center gap-2 font-semibold text-ink">
          <span className="truncate">{view.label}</span>
          {view.state.phase === 'active' ? <StatusBadge tone="success">进行中</StatusBadge> : null}
        </span>
        {setting.daysOnly ? null : (
          <span className="block text-note">
            {hours} 时 {minutes} 分 {seconds} 秒
          </span>
        )}
      </span>
      <span className="text-center">
        <span className={classNames('block font-semibold text-ink leading-8', isWord ? 'text-lead' : 'text-hero')}>
          {days}
        </span>
        {isWord ? null : <span className="block text-note">天后</span>}
      </span>
    </CardLink>
  );
}

/**
 * The two digits appended to the colour are its opacity in hex: 59 is about 35% for the edge, 14
 * about 8% for the ground. This needs a colour of the form #rrggbb; #ef4444 becomes #ef444459. The
 * ground is a gradient between two equal colours because an image lies over the sheet's background
 * colour instead of replacing it. `label` is what a screen reader announces in place of the
 * content.
 */
function CardLink({ label, color, children }: { label: string; color?: string; children: ReactNode }) {
  return (
    <Link
      to="/tools/countdown"
      aria-label={label}
      // The colour is the countdown's own: a light ground and an edge of it, in both themes.
      style={
        color ? { borderColor: `${color}59`, backgroundImage: `linear-gradient(${color}14, ${color}14)` } : undefined
      }
      className="flex min-h-20 items-center gap-3 rounded-sheet border border-line bg-sheet px-4 py-3 text-ink-2 max-md:rounded-none max-md:border-x-0"
    >
      {children}
    </Link>
  );
}

/**
 * Without children the title stands alone, as on the card whose countdown has lapsed.
 */
function Invitation({ title, children }: { title: string; children?: string }) {
  return (
    <>
      <CalendarHeart className="text-ink-3" />
      <span className="min-w-0 flex-1">
        <span className="block font-semibold text-ink">{title}</span>
        {children ? <span className="block text-balance text-ink-3 text-note">{children}</span> : null}
      </span>
      <ChevronRight className="text-ink-3" />
    </>
  );
}
