/*
 * Pins down the placement and strength of heatmap cells, the wording of scroll segments, and the
 * rule that READY alone lets content through.
 */
import { expect, test } from 'vitest';
import { heatmapCells, segmentLabel, statusNotice } from './heatmap-texts.ts';

test('a cell is as strong as it is used, but never too faint to be seen', () => {
  const cells = heatmapCells([
    { xBucket: 0, yBucket: 1, sampleCount: 1 },
    { xBucket: 19, yBucket: 39, sampleCount: 1000 },
  ]);
  expect(cells).toHaveLength(800);
  // Column 0 of row 1 lands at 1 × 20 + 0 = 20. Its share of 1/1000 is below the floor, so it is
  // raised to 0.12.
  expect(cells[20]).toEqual({ key: '1:2', opacity: 0.12, title: '横向 1/20 · 页面纵向 2/40 · 1 次' });
  expect(cells[799]?.opacity).toBe(1);
  expect(cells[0]).toEqual({ key: '1:1', opacity: 0 });
});

test('what is withheld says why, and an unknown state is never taken for ready', () => {
  expect(segmentLabel({ depthBucket: 100, direction: 'none', dwellBucket: '31_plus', sampleCount: 5 })).toBe(
    '深度 100% · 无方向 · 31 秒以上',
  );
  expect(statusNotice('READY', 'click')).toBeNull();
  expect(statusNotice('INSUFFICIENT_SAMPLE', 'scroll')?.description).toContain('暂不展示滚动分布，');
  // The cast smuggles in a status outside the type, as a server might send.
  expect(statusNotice('SOMETHING' as 'EMPTY', 'click')?.title).toBe('暂无可展示数据');
});
