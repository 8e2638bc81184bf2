/*
 * Takes the current performance tab from the address and shows it under links to the tabs. The
 * date is held here, above the view keyed by tab, so it outlasts a tab change while offset, metric
 * and selected hour start afresh.
 */
import { useState } from 'react';
import { useSearchParams } from 'react-router';
import { PageShell } from '#core/kit/PageShell.tsx';
import { PERFORMANCE_TAB_LABELS, type PerformanceTab, performanceTabOf } from '../../model/performance-model.ts';
import { SubPages } from '../../parts/SubPages.tsx';
import { PerformanceTabView } from './PerformanceTabView.tsx';

/**
 * Works on a copy, so the current parameters stay untouched. Other entries are kept, tab is
 * replaced and model dropped: from=1&model=x&tab=startup becomes ?from=1&tab=network for the
 * network link.
 */
function searchOf(parameters: URLSearchParams, tab: string): string {
  const next = new URLSearchParams(parameters);
  next.set('tab', tab);
  next.delete('model');
  return `?${next}`;
}

/** How fast the workbench is in teachers' browsers. */
export default function PlatformPerformancePage() {
  const [parameters] = useSearchParams();
  const tab = performanceTabOf(parameters.get('tab'));
  const [date, setDate] = useState<string | null>(null);
  return (
    <PageShell
      title="性能数据"
      description="教师 Web 基础浏览器测量 · 北京时间 · 最长 10 秒观察窗口，不是 API 服务端耗时"
    >
      <SubPages
        label="性能数据子页面"
        pages={(Object.keys(PERFORMANCE_TAB_LABELS) as PerformanceTab[]).map((id) => ({
          label: PERFORMANCE_TAB_LABELS[id],
          to: { search: searchOf(parameters, id) },
          isCurrent: id === tab,
        }))}
      />
      <PerformanceTabView key={tab} tab={tab} date={date} onDate={setDate} />
    </PageShell>
  );
}
