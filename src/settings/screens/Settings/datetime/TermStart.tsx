import { Skeleton } from '#core/kit/Skeleton.tsx';
import { Loaded, useLoad } from '#core/request/load.tsx';
import { managesSchool, useSession } from '#core/session/session.ts';
import { useToday } from '#core/time/use-today.ts';
import { getSchoolCalendarConfig } from '#timetable/client/school-calendar.ts';
import type { WeekStartDay } from '#timetable/contract.ts';
import { personalTermStart, termWeekNumber } from '#timetable/model/weeks.ts';
import { TermStartCard, weekText } from './TermStartCard.tsx';
import { useTermStart } from './use-term-start.ts';

/** The first day of the term, from which every timetable counts its weeks. */
export function TermStart({ weekStart }: { weekStart: WeekStartDay }) {
  const load = useLoad(['settings', 'term'], getSchoolCalendarConfig);
  const canChange = managesSchool(useSession());
  return (
    <>
      {canChange ? (
        <p className="text-note">
          选择开学日，选定后<strong className="font-semibold text-ink">立即生效</strong>。春季与秋季学期只能启用一个。
        </p>
      ) : null}
      <Loaded load={load} name="学期" compact skeleton={<Skeleton className="mt-10 h-19" />}>
        {(config) => (
          <TermStartCards stored={config?.semesterStartsOn ?? null} weekStart={weekStart} canChange={canChange} />
        )}
      </Loaded>
    </>
  );
}

function TermStartCards({
  stored,
  weekStart,
  canChange,
}: {
  stored: string | null;
  weekStart: WeekStartDay;
  canChange: boolean;
}) {
  const { active, isSaving, message, choose } = useTermStart(stored);
  const today = useToday();
  const week = active && termWeekNumber(today, personalTermStart(active.day, weekStart), weekStart);
  return (
    <>
      <p className="mt-1 mb-3 font-semibold text-ink">{week === null ? '尚未设置开学日' : `当前：${weekText(week)}`}</p>
      <div className="grid divide-line-strong divide-dashed overflow-hidden rounded-sheet border border-line max-md:divide-y md:grid-cols-2 md:divide-x">
        {(['SPRING', 'AUTUMN'] as const).map((season) => {
          const isActive = season === active?.season;
          return (
            <TermStartCard
              key={season}
              season={season}
              day={isActive ? active.day : null}
              week={isActive ? week : null}
              mondayFirst={weekStart === 'MONDAY'}
              isSaving={isActive && isSaving}
              message={isActive ? message : ''}
              onChoose={canChange ? (day) => choose({ season, day }) : null}
            />
          );
        })}
      </div>
    </>
  );
}
