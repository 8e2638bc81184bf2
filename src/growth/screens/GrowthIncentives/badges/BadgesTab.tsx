import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import type { GrowthPage } from '../use-growth-page.ts';

/** The badges of a class and its students. */
export function BadgesTab(_: { page: GrowthPage }) {
  return <StatusPanel title="勋章图鉴还在准备中" />;
}
