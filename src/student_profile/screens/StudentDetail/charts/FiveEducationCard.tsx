/*
 * Lists each dimension's score as a row, with its raw value and target beside the normalised
 * figure. `CardContent` calls the row builder only when there is data, and otherwise fills the
 * card with its skeleton or panel.
 */
import { classNames } from '#core/kit/class-names.ts';
import { dimensionGround, dimensionInk, dimensionLook } from '#growth/parts/evaluation/dimension-look.ts';
import type { DimensionScore, ProfileCardContent } from '../../../model/profile-cards.ts';
import { boundScore } from '../../../model/radar-chart.ts';
import { type CardAction, CardContent, ProfileCard } from '../ProfileCard.tsx';
import { DIMENSION_PRESENTATION } from './dimension-presentation.ts';

export function FiveEducationCard({
  content,
  action,
  className,
}: {
  content: ProfileCardContent<DimensionScore[]>;
  action?: CardAction;
  className?: string;
}) {
  return (
    <ProfileCard title="五育发展" description="按班级目标归一化至 0–100" action={action} className={className}>
      <CardContent content={content}>
        {(scores) => (
          <ul className="flex flex-col gap-3">
            {scores.map((score) => (
              <ScoreRow key={score.key} score={score} />
            ))}
          </ul>
        )}
      </CardContent>
    </ProfileCard>
  );
}

/**
 * Raw value and target are printed as they come; only the figure on the right is bounded and then
 * rounded, so a score of 79.6 within the bounds reads 80.
 */
function ScoreRow({ score }: { score: DimensionScore }) {
  // The key picks the icon and the short label, and the short label in turn picks the colours
  // through `dimensionLook`. A key missing from the table would break the row.
  const { shortLabel, icon: Icon } = DIMENSION_PRESENTATION[score.key];
  return (
    <li className={classNames('flex items-center gap-3', dimensionLook(shortLabel))}>
      <span
        className={classNames('grid size-7 shrink-0 place-items-center rounded-full', dimensionGround, dimensionInk)}
      >
        <Icon />
      </span>
      <span className="min-w-0 flex-1">
        <span className="block text-ink">{score.label}</span>
        <span className="block text-ink-3 text-note">
          原始 {score.rawValue} / 目标 {score.targetValue}
          {score.targetSourceLabel && ` · ${score.targetSourceLabel}`}
        </span>
      </span>
      <span className="font-semibold text-ink text-lead">{Math.round(boundScore(score.normalizedScore))}</span>
    </li>
  );
}
