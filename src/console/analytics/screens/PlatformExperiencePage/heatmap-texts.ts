/*
 * Turns the aggregates of clicks and scrolling into what the heatmap view displays: a full grid of
 * cells, labels for segments and notices for withheld data. It consists of pure functions and
 * lookup tables.
 */
import type { HeatmapGrid, ScrollDepthSummary, VisualBehaviorStatus } from '../../contract/visual-behavior.ts';

const COLUMNS = 20;
const ROWS = 40;
const FAINTEST = 0.12;

export interface GridCell {
  key: string;
  /** 0: nothing is told of it. */
  opacity: number;
  title?: string;
}

/** All cells of the page, row by row from its top. */
export function heatmapCells(cells: HeatmapGrid['cells']): GridCell[] {
  // The 1 keeps the divisor above zero when there are no cells or all counts are 0.
  const most = Math.max(1, ...cells.map(({ sampleCount }) => sampleCount));
  // Both buckets count from 0 and are folded into one index, so column 19 of row 39 gives 39 × 20
  // + 19 = 799, the last cell. If a position comes twice, the later count wins.
  const counts = new Map(cells.map(({ xBucket, yBucket, sampleCount }) => [yBucket * COLUMNS + xBucket, sampleCount]));
  return Array.from({ length: COLUMNS * ROWS }, (_, index) => {
    const count = counts.get(index);
    // Undoes the folding, counted from 1 for people: index 20 becomes column 1, row 2.
    const [x, y] = [(index % COLUMNS) + 1, Math.floor(index / COLUMNS) + 1];
    if (count === undefined) return { key: `${x}:${y}`, opacity: 0 };
    // Strength is relative to the busiest cell of this reading, so shades can't be compared
    // between pages. With a maximum of 50, a count of 25 gives 0.5 and a count of 2 gives 0.12
    // instead of 0.04.
    return {
      key: `${x}:${y}`,
      opacity: Math.max(FAINTEST, count / most),
      title: `横向 ${x}/${COLUMNS} · 页面纵向 ${y}/${ROWS} · ${count} 次`,
    };
  });
}

const directions: Record<string, string> = { down: '下滑', up: '上滑' };
const dwellings: Record<string, string> = {
  '0_5': '0–5 秒',
  '6_15': '6–15 秒',
  '16_30': '16–30 秒',
  '31_plus': '31 秒以上',
};

/**
 * An unlisted direction reads as none, while an unlisted dwelling shows its raw key.
 */
export const segmentLabel = (segment: ScrollDepthSummary['segments'][number]) =>
  [
    `深度 ${segment.depthBucket}%`,
    directions[segment.direction] ?? '无方向',
    dwellings[segment.dwellBucket] ?? segment.dwellBucket,
  ].join(' · ');

const kinds = { click: ['点击位置', '点击'], scroll: ['滚动分布', '滚动'] } as const;

/** Why nothing is shown; null: it is shown. */
export function statusNotice(status: VisualBehaviorStatus, kind: keyof typeof kinds) {
  if (status === 'READY') return null;
  if (status === 'DISABLED') {
    return {
      tone: 'permission',
      title: '采集已关闭',
      description: '当前页面体验采集已由浏览器设置关闭。',
    } as const;
  }
  const [what, short] = kinds[kind];
  if (status === 'INSUFFICIENT_SAMPLE') {
    return {
      title: '样本仍在积累',
      description: `当前样本未达到展示阈值，暂不展示${what}，避免对少量访问作出推断。`,
    };
  }
  // Also reached by a status not known here, which thus hides the content.
  return { title: '暂无可展示数据', description: `所选页面和窗口内还没有达到展示条件的${short}聚合。` };
}
