/*
 * Draws one figure for each traffic metric, for a whole day or a single hour. With comparisons,
 * each figure also gets its change against yesterday and against seven days ago, worked out by
 * changeSince; the detail of an hour passes none and shows the bare figures.
 */
import { Figure, FigureGrid } from '#core/kit/FigureGrid.tsx';
import { countText } from '../../../model/people-texts.ts';
import type { TrafficFigures, TrafficOverview } from '../../contract/traffic.ts';
import { changeSince, TRAFFIC_METRICS } from './traffic-texts.ts';

/**
 * Each pair is a label and the key under which the comparison is found, in the order of display.
 */
const COMPARED = [
  ['较昨日', 'yesterday'],
  ['较 7 日前', 'lastWeek'],
] as const;

/** Visitors, visits and views; without `isCollected` nothing is known of them. */
export function TrafficTotalsStrip({
  totals,
  isCollected,
  comparisons,
}: {
  totals: TrafficFigures;
  isCollected: boolean;
  comparisons?: TrafficOverview['comparisons'];
}) {
  return (
    <FigureGrid columns={3}>
      {TRAFFIC_METRICS.map(({ key, label, unit }) => (
        <Figure key={key} label={label} value={isCollected ? countText(totals[key]) : '—'}>
          {unit}
          {comparisons
            ? COMPARED.map(([name, day]) => {
                // 9 visitors after 8 give +12.5%, with the reason in the tooltip alone. After 0
                // the text is a dash, and the reason is also written out, since a dash explains
                // nothing.
                const { text, reason } = changeSince(totals[key], comparisons[day], key);
                return (
                  <span key={day} className="block" title={reason}>
                    {name} <span className="text-ink-2">{text}</span>
                    {text === '—' ? (
                      <>
                        <span className="max-md:hidden"> · </span>
                        <span className="max-md:block">{reason}</span>
                      </>
                    ) : null}
                  </span>
                );
              })
            : null}
        </Figure>
      ))}
    </FigureGrid>
  );
}
