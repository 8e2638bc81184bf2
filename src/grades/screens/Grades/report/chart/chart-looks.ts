import type { EChartsCoreOption } from 'echarts/core';

// Colours by their names: the drawing follows the theme by itself.

export const colour = (token: string) => `var(--color-${token})`;
const text = { color: colour('ink-3'), fontSize: 12 };

export const grid = { left: 8, right: 16, top: 16, bottom: 8, containLabel: true };

export const categoryAxis = (data: readonly string[]) => ({
  type: 'category',
  data,
  axisTick: { show: false },
  axisLine: { lineStyle: { color: colour('line-strong') } },
  axisLabel: text,
});

export const valueAxis = {
  type: 'value',
  axisLine: { show: false },
  axisTick: { show: false },
  axisLabel: text,
  nameTextStyle: text,
  splitLine: { lineStyle: { color: colour('line'), type: 'dashed' } },
};

/** `describe` gives lines of plain text: what stands in them, as a name, is never read as markup. */
export const tooltip = (describe: (params: never) => string): EChartsCoreOption => ({
  backgroundColor: colour('ink'),
  borderWidth: 0,
  padding: [4, 8],
  textStyle: { color: colour('sheet'), fontSize: 12 },
  formatter(params: never) {
    const lines = document.createElement('div');
    lines.style.cssText = 'white-space: pre-line; line-height: 18px';
    lines.textContent = describe(params);
    return lines;
  },
});
