/*
 * Draws one funnel as a button that can be pressed to choose it. The first and last steps give the
 * headline: people at the end, and their share of those who entered. Below it stands one bar for
 * each step, its opacity worked out from that step's users against the same entry count. The card
 * holds no state; the pressed look follows isSelected, and a click goes straight to onSelect.
 */
import { ArrowRight } from 'lucide-react';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { formatMetricNumber } from '../../../model/formats.ts';
import type { Funnel } from '../../contract/funnels.ts';
import { cardBarOpacity, collectionLabel, formatFunnelPercent } from '../../model/funnel-texts.ts';
import { share } from '../../model/share.ts';

export function FunnelCard({
  funnel: { title, steps, collection },
  isSelected,
  onSelect,
}: {
  funnel: Funnel;
  isSelected: boolean;
  onSelect: () => void;
}) {
  // Both counts fall back to 0 when a funnel has no steps, so the card still draws, with no bars.
  // With a single step the two are the same number.
  const entryUsers = steps[0]?.users ?? 0;
  const lastUsers = steps.at(-1)?.users ?? 0;
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      onClick={onSelect}
      className="group block w-full border-line border-t px-5 py-4 text-left transition-colors hover:bg-sunken focus-visible:-outline-offset-2 aria-pressed:bg-primary-soft max-md:px-4"
    >
      <span className="flex items-center justify-between gap-2 font-semibold text-ink">
        {title}
        <ArrowRight aria-hidden="true" className="text-ink-3 group-aria-pressed:text-primary" />
      </span>
      <span className="mt-1 flex flex-wrap items-baseline gap-x-3">
        <span className="text-ink">
          <span className="font-semibold text-figure">{formatMetricNumber(lastUsers)}</span> 人
        </span>
        <span className="text-ink-3 text-note">最终步骤 · {formatFunnelPercent(share(lastUsers, entryUsers))}</span>
        <StatusBadge className="ml-auto">{collectionLabel(collection.state)}</StatusBadge>
      </span>
      <span aria-hidden="true" className="mt-3 flex gap-1">
        {steps.map(({ key, users }) => (
          <span
            key={key}
            className="h-1.5 flex-1 rounded-full bg-chart-1"
            style={{ opacity: cardBarOpacity(users, entryUsers) }}
          />
        ))}
      </span>
    </button>
  );
}
