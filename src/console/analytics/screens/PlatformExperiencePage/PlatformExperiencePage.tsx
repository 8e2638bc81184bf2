/*
 * Chooses between two views by the tab parameter of the address: the value heatmap opens the
 * heatmap view, and anything else, including no value, the summary. Keeping the choice in the
 * address lets it survive a reload and be linked to.
 */
import { useSearchParams } from 'react-router';
import { PageShell } from '#core/kit/PageShell.tsx';
import { SubPages } from '../../parts/SubPages.tsx';
import { ExperienceSummary } from './ExperienceSummary.tsx';
import { HeatmapView } from './HeatmapView.tsx';

const HEATMAP = 'heatmap';

/**
 * Works on a copy, since the parameters belong to the router, and keeps the others. From
 * "a=1&tab=heatmap", null gives "a=1".
 */
function searchOf(parameters: URLSearchParams, tab: string | null): string {
  const next = new URLSearchParams(parameters);
  if (tab) next.set('tab', tab);
  else next.delete('tab');
  return next.toString();
}

/** How the workbench feels to teachers, as far as figures tell. */
export default function PlatformExperiencePage() {
  const [parameters] = useSearchParams();
  if (parameters.get('tab') === HEATMAP) return <HeatmapView />;
  return (
    <PageShell
      title="体验分析"
      description="组合访问、性能、功能使用、错误与漏斗的真实聚合数据。每个指标都标注自身时间窗口，不生成无数据依据的综合评分。"
    >
      <SubPages
        label="体验分析子页面"
        pages={[
          { label: '体验总览', to: { search: searchOf(parameters, null) }, isCurrent: true },
          { label: '热力图与滚动轨迹', to: { search: searchOf(parameters, HEATMAP) }, isCurrent: false },
        ]}
      />
      <ExperienceSummary />
    </PageShell>
  );
}
