/*
 * Puts the funnel analysis together: filters on top, then the funnels by topic, the chosen funnel
 * in detail and a drawer with the people of one step. Filters and the chosen funnel are read from
 * the address, while the chosen step is local state. One report carries the funnels for the
 * current filters, so changing a filter loads again, but picking another funnel only picks from
 * what is there. A non-null stageKey is what opens the drawer.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { fetchFunnels } from '../../../client/platform-api.ts';
import { PanelStateView } from '../../../parts/widgets/PanelStateView.tsx';
import { usePanelState } from '../../../parts/widgets/use-panel-state.ts';
import type { FunnelReport } from '../../contract/funnels.ts';
import { funnelTopicGroups } from '../../model/funnel-texts.ts';
import { AnalysisStack } from '../../parts/AnalysisStack.tsx';
import { FunnelCard } from './FunnelCard.tsx';
import { FunnelDetail } from './FunnelDetail.tsx';
import { FunnelFilterBar } from './FunnelFilterBar.tsx';
import { FunnelStageUsersSheet } from './FunnelStageUsersSheet.tsx';
import { useFunnelFilters } from './use-funnel-filters.ts';

/** Where people stop on their way: from registering to teaching, to further features, and back again. */
export default function PlatformFunnelAnalysisPage() {
  const [stageKey, setStageKey] = useState<string | null>(null);
  // A step key means something only within its funnel and filters, so the callback drops it
  // whenever a filter changes, the filters are reset or another funnel is chosen. That also closes
  // the drawer.
  const { filters, funnelKey, setFilter, reset, selectFunnel } = useFunnelFilters(() => setStageKey(null));
  // The list holds the plain filter values, because useFunnelFilters builds a new filters object
  // on each render. The funnel key is left out, since the request does not depend on it.
  const { state, reload } = usePanelState((signal) => fetchFunnels(filters, signal), Object.values(filters));

  return (
    <AnalysisStack>
      <Sheet>
        <SheetHead
          title="漏斗分析"
          description="把新用户激活、教学采用、使用留存与会员支付放在一起看；转化率只按成熟 cohort 计算。"
        >
          <Button variant="secondary" size="sm" onClick={reload}>
            刷新
          </Button>
        </SheetHead>
        <SheetPart>
          <FunnelFilterBar filters={filters} onChange={setFilter} onReset={reset} />
        </SheetPart>
      </Sheet>
      <PanelStateView
        state={state}
        loadingTitle="正在读取漏斗数据"
        loadingDescription="正在按成熟 cohort 汇总各预置漏斗。"
        onRetry={reload}
      >
        {(report) => {
          // An address may name no funnel, or one the report does not hold; the first funnel then
          // stands in. Only an empty report leaves this undefined, and the panel below covers
          // that. From here on the found funnel's key is passed down, not the one in the address,
          // so the marked card and the detail agree.
          const selected = report.funnels.find(({ key }) => key === funnelKey) ?? report.funnels[0];
          if (!selected) {
            return <StatusPanel title="暂无漏斗数据" description="当前筛选条件没有可展示的漏斗。" />;
          }
          return (
            <>
              <Topics report={report} selectedKey={selected.key} onSelect={selectFunnel} />
              <FunnelDetail
                funnel={selected}
                generatedAt={report.generatedAt}
                completionDays={filters.completionDays}
                stageKey={stageKey}
                onStage={setStageKey}
              />
              <FunnelStageUsersSheet
                funnel={selected}
                stageKey={stageKey}
                filters={filters}
                open={stageKey !== null}
                onClose={() => setStageKey(null)}
              />
            </>
          );
        }}
      </PanelStateView>
    </AnalysisStack>
  );
}

/**
 * Sorts the report's funnels into topic sheets. The order of topics follows funnelTopicGroups, and
 * within a topic the funnels keep the report's order.
 */
function Topics({
  report,
  selectedKey,
  onSelect,
}: {
  report: FunnelReport;
  selectedKey: string;
  onSelect: (key: string) => void;
}) {
  return (
    <div className="grid grid-cols-3 gap-4 max-xl:grid-cols-1 max-md:gap-2">
      {funnelTopicGroups.map(({ key, label, description }) => {
        const funnels = report.funnels.filter(({ category }) => category === key);
        // A topic without funnels leaves no empty sheet behind.
        if (funnels.length === 0) return null;
        return (
          <Sheet key={key} aria-label={label}>
            <SheetHead title={label} description={description} />
            {funnels.map((funnel) => (
              <FunnelCard
                key={funnel.key}
                funnel={funnel}
                isSelected={funnel.key === selectedKey}
                onSelect={() => onSelect(funnel.key)}
              />
            ))}
          </Sheet>
        );
      })}
    </div>
  );
}
