/*
 * Shows retention under one heading that holds a daily/weekly switch. The choice lives in the
 * address and not in component state: a press changes the parameter, and the next read of it picks
 * the description, the pressed option and which of the two reports is mounted.
 */
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { PressGroup } from '../../../parts/widgets/PressGroup.tsx';
import { AnalysisStack } from '../../parts/AnalysisStack.tsx';
import { useAddressFilters } from '../../parts/use-address-filters.ts';
import { DailyRetention } from './DailyRetention.tsx';
import { WeeklyRetention } from './WeeklyRetention.tsx';

const cadences = [
  { value: 'daily', label: '日留存' },
  { value: 'weekly', label: '周留存' },
] as const;

/** Whether people come back, by the day or by the week. */
export default function PlatformBehaviorRetentionPage() {
  const [parameters, change] = useAddressFilters();
  // Only the exact text 'weekly' selects the weekly view; a missing or unknown cadence means
  // daily, which is why the switch writes null for daily.
  const isWeekly = parameters.get('cadence') === 'weekly';
  return (
    <AnalysisStack>
      <Sheet>
        <SheetHead
          title="留存分析"
          description={
            isWeekly
              ? '按注册周或首次有效教学动作周建立 cohort，查看 W1、W2、W4 自然周留存，并从成熟格子查看用户。'
              : '按账号首次有效埋点所在的上海自然日建立 cohort，观察 D1、D7、D30 是否再次发生有效行为。尚未成熟的 cohort 只显示“观察中”，不会被算成 0%。'
          }
        >
          <PressGroup
            label="留存周期"
            options={cadences}
            value={isWeekly ? 'weekly' : 'daily'}
            onPress={(cadence) => change({ cadence: cadence === 'weekly' ? cadence : null })}
          />
        </SheetHead>
      </Sheet>
      {isWeekly ? <WeeklyRetention /> : <DailyRetention />}
    </AnalysisStack>
  );
}
