/*
 * Counts where a page was clicked and how far it was scrolled, and holds back groups too small to
 * be told. Both exported reads go through keptAnswer and share one grouped query that differs in
 * kind and columns. The query counts the groups, the threshold then hides the small ones, and the
 * rest takes the shape of the contract.
 */
import { sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { keptAnswer } from '../../../service/kept-answers.ts';
import type { HeatmapGrid, ScrollDepthSummary, VisualBehaviorStatus } from '../../contract/visual-behavior.ts';
import { instant } from '../days.ts';
import { lastHours } from '../windows.ts';

/** Fewer would tell of single visits. */
const THRESHOLD = 5;
const KEPT_DAYS = 30;

export interface VisualQuestion {
  pageId: string;
  days: number;
  viewportBucket: string;
}

/** How often each of these was seen, as far as it may be told. */
async function read<Place extends Record<string, unknown>>(
  db: Db,
  kind: 'click' | 'scroll',
  { pageId, days, viewportBucket }: VisualQuestion,
  columns: Record<keyof Place & string, string>,
) {
  const names = Object.entries<string>(columns);
  // Column names go in as raw SQL, so they must stay literals of this code; the values of the
  // question are bound as parameters.
  const list = sql.raw(names.map(([name, column]) => `${column} as "${name}"`).join(', '));
  const places = sql.raw(names.map(([, column]) => column).join(', '));
  const { rows } = await db.execute<Place & { sampleCount: number; total: number }>(sql`
    select ${list}, count(*)::int as "sampleCount", (sum(count(*)) over ())::int as total
    from visual_observations
    where page_id = ${pageId} and at >= ${instant(lastHours(days).from)}
      and kind = ${kind} and viewport_bucket = ${viewportBucket}
    group by ${places} order by "sampleCount" desc, ${places}`);
  // The window sum covers the groups hidden below too, and every row repeats it; no rows means 0.
  const total = rows[0]?.total ?? 0;
  const shown = rows.filter(({ sampleCount }) => sampleCount >= THRESHOLD).map(({ total: _, ...place }) => place);
  // Groups of 4, 3 and 2 total 9, yet none reaches 5, so the answer is EMPTY. One group of 4 gives
  // INSUFFICIENT_SAMPLE, and its total is told as null.
  const status: VisualBehaviorStatus = total < THRESHOLD ? 'INSUFFICIENT_SAMPLE' : shown.length > 0 ? 'READY' : 'EMPTY';
  return { status, sampleCount: total < THRESHOLD ? null : total, shown };
}

/**
 * The word before the question keeps clicks and scrolling of the same question apart.
 */
export const heatmap = (db: Db, question: VisualQuestion) =>
  keptAnswer(db, `clicks ${JSON.stringify(question)}`, async (): Promise<HeatmapGrid> => {
    const { shown, ...rest } = await read<Omit<HeatmapGrid['cells'][number], 'sampleCount'>>(db, 'click', question, {
      xBucket: 'x_bucket',
      yBucket: 'y_bucket',
    });
    return { ...rest, cells: shown as HeatmapGrid['cells'], minSampleThreshold: THRESHOLD, retentionDays: KEPT_DAYS };
  });

export const scrollDepth = (db: Db, question: VisualQuestion) =>
  keptAnswer(db, `scrolling ${JSON.stringify(question)}`, async (): Promise<ScrollDepthSummary> => {
    const { shown, ...rest } = await read<Omit<ScrollDepthSummary['segments'][number], 'sampleCount'>>(
      db,
      'scroll',
      question,
      { depthBucket: 'depth_bucket', direction: 'direction', dwellBucket: 'dwell_bucket' },
    );
    return { ...rest, segments: shown as ScrollDepthSummary['segments'] };
  });
