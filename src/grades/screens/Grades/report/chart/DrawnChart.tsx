/*
 * Draws an ECharts option as SVG in a div that fills its parent. The first effect makes one
 * instance for as long as the component is mounted, resizes it with the box and disposes of it at
 * the end. The second passes each new option to that instance and must stay below the first, since
 * effects run in order and it needs the instance on mount.
 */
import { BarChart, LineChart, RadarChart, ScatterChart } from 'echarts/charts';
import {
  GridComponent,
  LegendComponent,
  MarkLineComponent,
  RadarComponent,
  TooltipComponent,
} from 'echarts/components';
import { type ECharts, init, use } from 'echarts/core';
import { SVGRenderer } from 'echarts/renderers';
import { useEffect, useRef } from 'react';
import type { ChartProps } from './Chart.tsx';

// The core build draws only what is registered: another series type or component has to be added
// here first.
use([BarChart, LineChart, RadarChart, ScatterChart]);
use([GridComponent, LegendComponent, MarkLineComponent, RadarComponent, TooltipComponent, SVGRenderer]);

export function DrawnChart({ option, label }: ChartProps) {
  const box = useRef<HTMLDivElement>(null);
  const chart = useRef<ECharts>(null);

  useEffect(() => {
    const element = box.current;
    if (!element) return;
    const drawn = init(element, null, { renderer: 'svg' });
    chart.current = drawn;
    const observer = new ResizeObserver(() => drawn.resize());
    observer.observe(element);
    return () => {
      observer.disconnect();
      drawn.dispose();
    };
  }, []);
  // Without notMerge, series that the new option no longer has would stay in the drawing.
  useEffect(() => chart.current?.setOption(option, { notMerge: true }), [option]);

  return <div ref={box} role="img" aria-label={label} className="size-full" />;
}
