/*
 * Draws one badge as a list item: icon, status, texts, progress, warning and condition. The status
 * steers nearly everything: a sealed badge gets placeholder words, one in progress gets the
 * Progress part, and an earned one its date and count. The wording and the numbers come from the
 * badge-gallery model, so the card only decides what is shown.
 */
import { TriangleAlert } from 'lucide-react';
import { classNames } from '#core/kit/class-names.ts';
import { ProgressBar } from '#core/kit/Progress.tsx';
import { StatusBadge, type StatusBadgeTone, Tag } from '#core/kit/StatusBadge.tsx';
import type { BadgeRecord, BadgeScope, BadgeStatus } from '../../../contract/achievements.ts';
import {
  BadgeStatusLabels,
  badgeDate,
  badgeTierLabel,
  badgeWarning,
  progressPercent,
  progressText,
  streakText,
} from '../../../model/badge-gallery.ts';
import { BadgeIcon } from './BadgeIcon.tsx';

/**
 * Being a Record over BadgeStatus, this stops compiling when a status is added without a tone.
 */
const tones: Record<BadgeStatus, StatusBadgeTone> = {
  EARNED: 'success',
  IN_PROGRESS: 'info',
  UNAVAILABLE: 'warning',
  SEALED: 'muted',
};

/**
 * For a sealed badge the name, tier, description and streak are held back to keep the surprise;
 * its condition and a possible warning are still shown.
 */
export function BadgeCard({ scope, badge }: { scope: BadgeScope; badge: BadgeRecord }) {
  // earnedAt may be missing or may yield no date from badgeDate; both cases end in the same words
  // about a pending confirmation time, and the count is shown either way.
  const { status, tier, name, description, condition, earnedAt, earnedCount } = badge;
  const isSealed = status === 'SEALED';
  const streak = isSealed ? null : streakText(badge);
  const warning = badgeWarning(badge);
  return (
    <li className="-mr-px -mb-px flex gap-4 border-line-strong border-r border-b border-dashed px-5 py-4 max-md:px-4">
      <BadgeIcon scope={scope} badge={badge} />
      <div className="flex min-w-0 flex-1 flex-col gap-1 text-small">
        <p className="flex flex-wrap gap-1">
          <StatusBadge tone={tones[status]}>{BadgeStatusLabels[status]}</StatusBadge>
          {!isSealed && <Tag>{badgeTierLabel(tier)}</Tag>}
        </p>
        <h3 className={classNames('break-words font-semibold text-lead', isSealed ? 'text-ink-3' : 'text-ink')}>
          {isSealed ? '封印中的荣誉' : name}
        </h3>
        <p className={classNames('break-words', isSealed && 'text-ink-3')}>
          {isSealed ? '继续前进，下一段荣誉将在满足条件后揭晓。' : description}
        </p>
        {status === 'IN_PROGRESS' && <Progress badge={badge} />}
        {streak && <p>{streak}</p>}
        {warning && (
          <p className="flex gap-1.5 rounded-control bg-warn-soft px-2 py-1 text-note text-warn">
            <TriangleAlert className="mt-0.5 size-3.5 shrink-0" />
            {warning}
          </p>
        )}
        <p className="break-words text-ink-3 text-note">达成条件：{condition}</p>
        {status === 'EARNED' && (
          <p className="text-ink-3 text-note">
            {earnedAt && badgeDate(earnedAt) ? `确认于 ${badgeDate(earnedAt)}` : '荣誉确认时间待确认'} · 累计获得{' '}
            {earnedCount} 次
          </p>
        )}
      </div>
    </li>
  );
}

/**
 * The bar is left out when there is no percentage, and the progress text then stands alone. The
 * test is against null, so 0 percent still draws an empty bar.
 */
function Progress({ badge }: { badge: BadgeRecord }) {
  const percent = progressPercent(badge);
  return (
    <div className="flex flex-col gap-1">
      <p className="flex justify-between gap-2">
        <span>当前进度</span>
        <span className="text-ink">{progressText(badge)}</span>
      </p>
      {percent !== null && <ProgressBar percent={percent} label={`${badge.name ?? ''} 当前进度`} />}
    </div>
  );
}
