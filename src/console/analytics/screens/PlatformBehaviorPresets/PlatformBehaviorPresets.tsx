/*
 * Lets the reader pick a window, a group and a search text for the preset actions, and hands the
 * result to `PresetActions`, which loads the figures. Window and refresh count form the key of
 * that component, so a change of either mounts it anew. Search and group only change the names
 * passed down, so typing reuses the figures already loaded.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { SearchBox } from '#core/kit/SearchBox.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { PressGroup } from '../../../parts/widgets/PressGroup.tsx';
import { WindowDaysSwitch } from '../../../parts/widgets/WindowDaysSwitch.tsx';
import {
  searchUsageEvents,
  UsageEventCatalogue,
  type UsageEventGroup,
  usageEventGroups,
  usageEventNames,
} from '../../model/behavior-presets-model.ts';
import { AnalysisStack } from '../../parts/AnalysisStack.tsx';
import { PresetActions } from './PresetActions.tsx';

/**
 * 'all' isn't a group of the catalogue; it is added here so that the filter can be lifted.
 */
const groups = [
  { value: 'all', label: '全部' },
  ...usageEventGroups.map((group) => ({ value: group, label: group })),
] as const;
/**
 * Counted once over the whole catalogue, so search and group don't change the numbers in the
 * description.
 */
const collected = usageEventNames.filter((name) => UsageEventCatalogue[name].hasCollector).length;

/** Every action that the workbench reports, and how many it reaches. */
export default function PlatformBehaviorPresets() {
  const [days, setDays] = useState(30);
  // The number itself means nothing, it only has to differ: a press turns the key '30 0' into '30
  // 1', and the list starts over.
  const [refreshes, setRefreshes] = useState(0);
  const [query, setQuery] = useState('');
  const [group, setGroup] = useState<UsageEventGroup | 'all'>('all');
  const refresh = () => setRefreshes((count) => count + 1);

  return (
    <AnalysisStack>
      <Sheet>
        <SheetHead
          title="预置分析"
          description={`${collected} 个已接入动作，${usageEventNames.length - collected} 个已定义但采集待接入。已接入不保证事件完整送达。`}
        >
          <WindowDaysSwitch days={days} onChange={setDays} />
          <Button variant="secondary" size="sm" onClick={refresh}>
            刷新
          </Button>
        </SheetHead>
        <div className="flex flex-wrap items-center gap-3 border-line border-t px-5 py-3 max-md:px-4">
          <SearchBox
            aria-label="搜索预置动作"
            placeholder="搜索动作名称或事件 ID"
            value={query}
            onChange={setQuery}
            className="w-72 max-md:w-full"
          />
          <PressGroup label="动作分组" options={groups} value={group} onPress={setGroup} />
        </div>
      </Sheet>
      <PresetActions
        key={`${days} ${refreshes}`}
        days={days}
        names={searchUsageEvents(query, group)}
        onRetry={refresh}
      />
    </AnalysisStack>
  );
}
