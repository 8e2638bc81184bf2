/*
 * Draws the teachers per province on an ECharts map and reports a press on a province. One effect
 * creates the chart and removes it with the component; another gives it new options whenever the
 * numbers or the choice change. The choice is owned by the caller: a press only calls back, and
 * the colour follows once selectedProvince returns as a prop. Chart, element and newest callback
 * are kept in refs, since changing them must not render again.
 */
import { MapChart } from 'echarts/charts';
import { TooltipComponent } from 'echarts/components';
import { type EChartsType, use as include, init, registerMap } from 'echarts/core';
import { CanvasRenderer } from 'echarts/renderers';
import { useEffect, useRef } from 'react';
import type { ProvinceUsers } from '../../../contract/locations.ts';
import outline from './china-outline.json';
import { CHOSEN, citiesText, FEW, MANY, mapLabel, NOBODY, provinceColour } from './province-looks.ts';

const MAP = 'kelvo-platform-china';
// The core of ECharts brings no charts or renderers of its own, so these have to be registered
// before init. Here it happens once, when the module loads, not for each mounted map.
include([MapChart, TooltipComponent, CanvasRenderer]);
// The map series finds the outline by this name, so both use MAP. The cast bridges the type
// inferred from the JSON and the one registerMap asks for.
registerMap(MAP, outline as unknown as Parameters<typeof registerMap>[1]);

interface PlatformChinaMapProps {
  regions: readonly ProvinceUsers[];
  selectedProvince: string | undefined;
  onSelectProvince: (province: string) => void;
}

/** How many teachers each province has; a press chooses it. */
export function PlatformChinaMap({ regions, selectedProvince, onSelectProvince }: PlatformChinaMapProps) {
  const box = useRef<HTMLDivElement>(null);
  const chart = useRef<EChartsType>(null);
  // The click handler is attached once, when the chart is created, and would keep calling the
  // first callback it saw. Reading through this ref, renewed on every render, gives it the latest
  // one without rebuilding the chart.
  const select = useRef(onSelectProvince);
  select.current = onSelectProvince;

  useEffect(() => {
    const element = box.current;
    if (!element) return;
    // Without any size, as on a page that is hidden, nothing can be drawn.
    const size = () => ({ width: element.clientWidth || 1, height: element.clientHeight || 1 });
    const drawn = init(element, null, { renderer: 'canvas', ...size() });
    chart.current = drawn;
    drawn.on('click', ({ name }) => {
      if (name) select.current(name);
    });
    // ECharts does not follow its element's size by itself. The observer passes it on, also when a
    // hidden page is shown and the 1 pixel fallback gives way to the real size.
    const observer = new ResizeObserver(() => drawn.resize(size()));
    observer.observe(element);
    // The observer goes first, so that it cannot ask a disposed chart to resize.
    return () => {
      observer.disconnect();
      drawn.dispose();
    };
  }, []);

  // Must stay below the effect that creates the chart: effects run in the order they are written,
  // so on mount chart.current is already set here. The options are complete each time and replace
  // the earlier ones.
  useEffect(() => {
    chart.current?.setOption(optionsOf(regions, selectedProvince), { notMerge: true });
  }, [regions, selectedProvince]);

  // A chosen province need not be among the regions; the caption then shows 0 people.
  const chosen = regions.find(({ province }) => province === selectedProvince);
  return (
    <figure className="flex min-w-0 flex-col">
      <div ref={box} role="img" aria-label="中国省级用户 IP 分布地图" className="h-[300px] w-full md:h-[360px]" />
      <figcaption className="mt-2 flex flex-wrap items-center gap-x-4 gap-y-1 text-small">
        <span className="mr-auto">
          {selectedProvince ? (
            <>
              <b className="font-semibold text-ink">{selectedProvince}</b> · {chosen?.users ?? 0} 人 · 已筛选
            </>
          ) : (
            '悬停查看省份，点击筛选用户'
          )}
        </span>
        <span role="img" aria-label="地图颜色图例" className="flex items-center gap-1.5 text-note">
          少
          <span className="size-2.5 rounded-[2px]" style={{ background: FEW }} />
          <span className="size-2.5 rounded-[2px]" style={{ background: MANY }} />多
        </span>
      </figcaption>
    </figure>
  );
}

function optionsOf(regions: readonly ProvinceUsers[], selectedProvince: string | undefined) {
  // The largest province sets the scale for the colours. With 80 as the largest, 80 users get
  // MANY, while 60 are exactly 0.75 and so fall to the next lighter step. The 1 keeps the scale
  // valid when there are no regions.
  const largest = Math.max(1, ...regions.map(({ users }) => users));
  return {
    animationDuration: 450,
    animationDurationUpdate: 450,
    tooltip: {
      trigger: 'item',
      confine: true,
      backgroundColor: 'var(--color-raised)',
      borderColor: 'var(--color-line)',
      textStyle: { color: 'var(--color-ink)', fontSize: 12, fontFamily: 'inherit' },
      // Provinces without an entry in regions can be hovered too; find then gives undefined and
      // the tooltip says 0. An empty name falls back to the whole country.
      formatter: ({ name }: { name?: string }) =>
        tooltipOf(
          name || '中国',
          regions.find(({ province }) => province === name),
        ),
    },
    series: [
      {
        type: 'map',
        map: MAP,
        roam: false,
        selectedMode: false,
        left: '2%',
        top: '2%',
        width: '96%',
        height: '96%',
        preserveAspect: 'contain',
        label: {
          show: true,
          color: '#52666c',
          fontSize: 9,
          textBorderColor: '#fff',
          textBorderWidth: 2,
          // Only the label is shortened, as from 广东省 to 广东. The names in data stay whole, because
          // ECharts matches them with the outline and a click hands them back.
          formatter: ({ name }: { name?: string }) => mapLabel(name),
        },
        itemStyle: { areaColor: NOBODY, borderColor: '#fff', borderWidth: 1 },
        emphasis: { label: { color: '#163a3f', fontWeight: 'bold' }, itemStyle: { areaColor: CHOSEN } },
        data: [
          ...regions.map(({ province, users }) => ({
            name: province,
            value: users,
            itemStyle: { areaColor: province === selectedProvince ? CHOSEN : provinceColour(users, largest) },
          })),
          // Strokes as thin as these would vanish under a white edge.
          { name: '南海诸岛', itemStyle: { areaColor: '#93a8a2', borderColor: '#93a8a2', borderWidth: 0.5 } },
        ],
      },
    ],
  };
}

/** An element, since a text would be read as markup. */
function tooltipOf(name: string, region: ProvinceUsers | undefined) {
  // Lines appear in the order in which line is called: name, users, then at most three cities. The
  // last is left out when there is no region or it lists no cities.
  const tooltip = document.createElement('div');
  const line = (text: string, className = '') => {
    const element = document.createElement('div');
    element.textContent = text;
    element.className = className;
    tooltip.append(element);
  };
  line(name, 'font-semibold');
  line(`用户 ${region?.users ?? 0}`);
  if (region?.cities.length) line(citiesText(region.cities), 'text-ink-3 text-note');
  return tooltip;
}
