/*
 * Shapes for two views of behaviour, a grid of heatmap cells and a list of scroll segments, with
 * the windows and viewport labels that go with them.
 */
import type { DwellBucket, ScrollDirection } from '#shell/visual-behavior/observations.ts';

export const VISUAL_WINDOWS = [7, 30] as const;

export const VIEWPORT_LABELS = { standard: '标准桌面', wide: '宽屏桌面', narrow: '窄屏/移动宽度' } as const;

/** Anything but READY shows nothing. */
export type VisualBehaviorStatus = 'READY' | 'DISABLED' | 'INSUFFICIENT_SAMPLE' | 'EMPTY';

export interface HeatmapGrid {
  status: VisualBehaviorStatus;
  /**
   * Null and 0 are separate answers here, so a reader has to handle both.
   */
  sampleCount: number | null;
  /** Only those that reached the threshold. */
  cells: { xBucket: number; yBucket: number; sampleCount: number }[];
  minSampleThreshold: number;
  retentionDays: number;
}

export interface ScrollDepthSummary {
  status: VisualBehaviorStatus;
  sampleCount: number | null;
  segments: { depthBucket: number; direction: ScrollDirection; dwellBucket: DwellBucket; sampleCount: number }[];
}
