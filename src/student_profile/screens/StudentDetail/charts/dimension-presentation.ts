import { Dumbbell, HandHeart, Lightbulb, type LucideIcon, Palette, Shovel } from 'lucide-react';
import type { GrowthDimensionKey } from '#growth/model/growth-dimensions.ts';

/** Their colours are those of the evaluation's tags: `dimensionLook`, by the label. */
export const DIMENSION_PRESENTATION: Record<GrowthDimensionKey, { shortLabel: string; icon: LucideIcon }> = {
  MORAL: { shortLabel: '德', icon: HandHeart },
  INTELLECTUAL: { shortLabel: '智', icon: Lightbulb },
  PHYSICAL: { shortLabel: '体', icon: Dumbbell },
  AESTHETIC: { shortLabel: '美', icon: Palette },
  LABOR: { shortLabel: '劳', icon: Shovel },
};
