/*
 * Reads the heatmap and the scroll depth of one page for the console. Both go through `read`,
 * since they take the same parameters and differ only in path and answer type.
 */
import { createDataClient } from '#core/request/data-client.ts';
import type { HeatmapGrid, ScrollDepthSummary } from '../contract/visual-behavior.ts';

const VISUAL = '/api/kelvo/v1/platform/visual-behavior';
const request = createDataClient('视觉行为数据暂不可用');

/**
 * `Answer` is only a cast: nothing checks it at run time, so each caller must name the type that
 * belongs to its path.
 */
async function read<Answer>(path: string, pageId: string, days: number, viewportBucket: string, signal?: AbortSignal) {
  const query = new URLSearchParams({ pageId, days: `${days}`, viewportBucket });
  return (await request(`${VISUAL}/${path}?${query}`, { signal })) as Answer;
}

export const fetchVisualHeatmap = (pageId: string, days: number, viewportBucket: string, signal?: AbortSignal) =>
  read<HeatmapGrid>('heatmap', pageId, days, viewportBucket, signal);

export const fetchScrollDepth = (pageId: string, days: number, viewportBucket: string, signal?: AbortSignal) =>
  read<ScrollDepthSummary>('scroll', pageId, days, viewportBucket, signal);
