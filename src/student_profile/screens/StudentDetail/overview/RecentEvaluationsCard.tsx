/*
 * Lists recent growth evaluations in a profile card, each with its dimension, rule, origin and the
 * two amounts it changed. CardContent unwraps the items, and Evaluation turns each into a row
 * whose colours follow from its dimension, its sign and whether it was reversed.
 */
import { classNames } from '#core/kit/class-names.ts';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { formatSignedDelta } from '#core/signed-delta.ts';
import { dimensionGround, dimensionInk, dimensionLook } from '#growth/parts/evaluation/dimension-look.ts';
import type { ProfileCardContent, RecentEvaluationItem } from '../../../model/profile-cards.ts';
import { formatShortDateTime } from '../../../model/profile-texts.ts';
import { DIMENSION_PRESENTATION } from '../charts/dimension-presentation.ts';
import { type CardAction, CardContent, ProfileCard } from '../ProfileCard.tsx';

export function RecentEvaluationsCard({
  content,
  ...card
}: {
  content: ProfileCardContent<RecentEvaluationItem[]>;
  action?: CardAction;
  className?: string;
}) {
  // Whatever is not content, here action and className, goes to ProfileCard unchanged. Being
  // spread last, it would also override title or description if the props ever came to include
  // them.
  return (
    <ProfileCard title="近期点评" description="最近 5 条成长评价记录" {...card}>
      <CardContent content={content}>
        {(items) => (
          <ul aria-label="近期点评记录" className="flex flex-col gap-3">
            {items.map((item) => (
              <Evaluation key={item.id} item={item} />
            ))}
          </ul>
        )}
      </CardContent>
    </ProfileCard>
  );
}

function Evaluation({ item }: { item: RecentEvaluationItem }) {
  // Without a dimension the character 评 stands in, both as the text in the circle and as the key
  // for the row's look.
  const shortLabel = item.dimensionKey ? DIMENSION_PRESENTATION[item.dimensionKey].shortLabel : '评';
  // An empty dimension label gets a fixed text, while an empty evaluator name is simply filtered
  // out later, along with its dot.
  const origin = [item.dimensionLabel || '未映射维度', formatShortDateTime(item.occurredAt), item.evaluatorName];
  // Reversal is tested before the sign: a reversed +3 is grey and struck through, not highlighted.
  // Otherwise 0 and above take the primary colour and -2 the bad one. The star amount below has no
  // such colouring.
  const growthLook = item.reversed
    ? 'text-ink-3 line-through'
    : item.growthValueDelta >= 0
      ? 'text-primary'
      : 'text-bad';
  // The circle is hidden from screen readers because the line of origin already names the
  // dimension in words. Rule name and origin are cut short when space is lacking, while the circle
  // and the amounts keep their width.
  return (
    <li className={classNames('flex items-center gap-3', dimensionLook(shortLabel))}>
      <span
        aria-hidden="true"
        className={classNames(
          'grid size-7 shrink-0 place-items-center rounded-full font-semibold text-note',
          dimensionGround,
          dimensionInk,
        )}
      >
        {shortLabel}
      </span>
      <span className="min-w-0 flex-1">
        <span className="flex items-center gap-2 text-ink">
          <span className="truncate">{item.ruleName}</span>
          {item.reversed && <StatusBadge>已冲正</StatusBadge>}
        </span>
        <span className="block truncate text-ink-3 text-note">{origin.filter(Boolean).join(' · ')}</span>
      </span>
      <span className="shrink-0 text-right text-note">
        <span className="block text-body">
          <span className={classNames('font-semibold', growthLook)}>{formatSignedDelta(item.growthValueDelta)}</span>
          <span className="text-ink-3 text-note"> 成长值</span>
        </span>
        <span className="block text-ink-3">{formatSignedDelta(item.beanDelta)} 星粒</span>
      </span>
    </li>
  );
}
