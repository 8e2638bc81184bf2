/*
 * Chooses the class and holds what must outlast a change of class: the view with its period, date,
 * behavior, search and filter, and the saving flag. `ClassBehavior` is keyed by the class id, so
 * its own state starts afresh with another class while the view up here stays. Changes come back
 * as partial views and are merged into the latest one.
 */
import { useState } from 'react';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { Loaded } from '#core/request/load.tsx';
import { todayIsoDate } from '#core/time/school-dates.ts';
import { useClock } from '#core/time/use-clock.ts';
import { PageClassSelect } from '#roster/parts/PageClassSelect.tsx';
import { isOrdinaryClass, usePageClass } from '#roster/parts/use-page-class.ts';
import { LATENESS } from '../../model/behavior-counts.ts';
import { ClassBehavior } from './ClassBehavior.tsx';
import { BehaviorPeriodSwitch } from './PeriodControls.tsx';
import type { BehaviorView } from './use-behavior-page.ts';
import { useTermStart } from './use-term-start.ts';

/**
 * The empty date means today. It is filled in at render with `view.date || today`, so a page on
 * which no date was picked follows the clock. `today` and `term` are left out because they are
 * worked out, not chosen.
 */
const FIRST_VIEW: Omit<BehaviorView, 'today' | 'term'> = {
  period: 'MONTH',
  date: '',
  behaviorId: LATENESS.id,
  search: '',
  filter: 'all',
};

/** Who was late, talked or walked about, how often, and what has to be followed up. */
export default function BehaviorStatsPage() {
  const { load, classes, currentClass, openClass } = usePageClass(isOrdinaryClass);
  const today = useClock(todayIsoDate);
  const term = useTermStart(currentClass?.id, today);
  const [view, setView] = useState(FIRST_VIEW);
  // Kept as the whole state pair and handed down, so that the code below can set it while the
  // class selector up here is disabled by it.
  const saving = useState(false);
  return (
    <PageShell
      header={
        <PageHeader
          kicker="成长"
          title="行为统计"
          description="记录云端同步。旧浏览器本地记录保留，尚未自动合并。"
          actions={
            <>
              <PageClassSelect classes={classes} current={currentClass} disabled={saving[0]} onChange={openClass} />
              <BehaviorPeriodSwitch
                period={view.period}
                term={term}
                onChange={(period) => setView({ ...view, period })}
              />
            </>
          }
        />
      }
    >
      <Loaded
        load={load}
        name="班级"
        skeleton={<StatusPanel tone="loading" title="正在读取班级…" />}
        isEmpty={() => !currentClass}
        empty={<StatusPanel title="当前班级暂无学生。" />}
      >
        {() =>
          currentClass && (
            <ClassBehavior
              key={currentClass.id}
              classId={currentClass.id}
              view={{ ...view, date: view.date || today, today, term }}
              onViewChange={(change) => setView((latest) => ({ ...latest, ...change }))}
              saving={saving}
            />
          )
        }
      </Loaded>
    </PageShell>
  );
}
