/*
 * Reads basis and window from the address, fetches the weekly report for them and draws it as a
 * table of cohorts against later weeks. A press on a mature cell stores its cohort and week as the
 * selection; the cell is then looked up again in the current report and handed with the selection
 * to the user sheet, which pages and switches outcome through the same setter. Cells in other
 * states can't be pressed, and the lookup passes over them too.
 */
import { useState } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { Sheet, SheetPart } from '#core/kit/Sheet.tsx';
import { Table } from '#core/kit/Table.tsx';
import { formatMetricNumber } from '../../../model/formats.ts';
import { PanelStateView } from '../../../parts/widgets/PanelStateView.tsx';
import { usePanelState } from '../../../parts/widgets/use-panel-state.ts';
import { fetchWeeklyRetention } from '../../client/behavior-api.ts';
import {
  RETENTION_WEEKS,
  WEEKLY_WINDOWS,
  type WeeklyBasis,
  type WeeklyRetentionCell,
  type WeeklyRetentionCohort,
  type WeeklyRetentionReport,
} from '../../contract/behavior.ts';
import { retentionCellColor, weeklyStateLabel } from '../../model/retention-texts.ts';
import { ChoiceFilter, FilterSheet } from '../../parts/filters.tsx';
import { beijingText } from '../../parts/PersonList.tsx';
import { numberIn, useAddressFilters } from '../../parts/use-address-filters.ts';
import { type WeeklySelection, WeeklyUsersSheet } from './WeeklyUsersSheet.tsx';

const bases = [
  { value: 'registration', label: '注册周' },
  { value: 'activation', label: '激活周' },
] as const;
const windows = WEEKLY_WINDOWS.map((value) => ({ value, label: `${value} 周` }));

export function WeeklyRetention() {
  const [parameters, change] = useAddressFilters();
  // Any text but 'activation', a missing one included, counts as registration, so the request gets
  // one of the two known bases.
  const basis: WeeklyBasis = parameters.get('basis') === 'activation' ? 'activation' : 'registration';
  // A window outside WEEKLY_WINDOWS falls back to 26, so an edited address can't ask for an
  // unlisted one.
  const weeks = numberIn(parameters, 'weeks', WEEKLY_WINDOWS, 26);
  const { state, reload } = usePanelState((signal) => fetchWeeklyRetention(basis, weeks, signal), [basis, weeks]);
  // Holds only keys, outcome and a page position, not the cell itself, so a reloaded report
  // supplies fresh counts for the open sheet. Unlike the filters it isn't in the address, and it
  // is lost when the component unmounts, as on a change to the daily view.
  const [selection, setSelection] = useState<WeeklySelection | null>(null);

  return (
    <>
      <FilterSheet label="周留存筛选" onRefresh={reload}>
        <ChoiceFilter
          label="cohort 基准"
          choices={bases}
          value={basis}
          onChange={(value) => change({ basis: value })}
        />
        <ChoiceFilter label="显示周数" choices={windows} value={weeks} onChange={(value) => change({ weeks: value })} />
      </FilterSheet>
      <PanelStateView
        state={state}
        loadingTitle="正在读取周留存"
        loadingDescription="正在按上海自然周汇总注册与教学行为。"
        onRetry={reload}
      >
        {(report) => (
          <>
            <HeatTable
              report={report}
              onSelect={(cohortWeek, week) => setSelection({ cohortWeek, week, outcome: 'retained', offset: 0 })}
            />
            <WeeklyUsersSheet
              basis={basis}
              selection={selection}
              cell={matureCell(report, selection)}
              onChange={setSelection}
            />
          </>
        )}
      </PanelStateView>
    </>
  );
}

/**
 * Finds the selected cell in the given report. With no selection the optional reads give
 * undefined, which equals no cohort week, and the result is null. It is null as well when the
 * cohort is absent or the cell isn't mature, and the sheet then stays closed even though a
 * selection is set.
 */
function matureCell({ cohorts }: WeeklyRetentionReport, selection: WeeklySelection | null) {
  const cohort = cohorts.find(({ cohortWeek }) => cohortWeek === selection?.cohortWeek);
  return cohort?.cells.find(({ week, state }) => week === selection?.week && state === 'MATURE') ?? null;
}

/** The first day after a week: counted on the date alone. */
function weekEnd(monday: string): string {
  // Parsing, adding and printing all happen in UTC, so the viewer's time zone and clock changes
  // can't move the date: '2024-12-30' becomes midnight UTC on 2025-01-06 and is cut to
  // '2025-01-06'.
  const end = new Date(`${monday}T00:00:00Z`);
  end.setUTCDate(end.getUTCDate() + 7);
  // A Monday that can't be parsed would make toISOString throw a RangeError.
  return end.toISOString().slice(0, 10);
}

/**
 * Columns come from RETENTION_WEEKS and not from each cohort's cells, so rows stay aligned when a
 * cohort lacks a week; Cell then gets undefined and says there is no data.
 */
function HeatTable({
  report: { coverageStartedAt, generatedAt, cohorts },
  onSelect,
}: {
  report: WeeklyRetentionReport;
  onSelect: (cohortWeek: string, week: number) => void;
}) {
  return (
    <Sheet>
      <p className="px-5 py-3 text-ink-3 text-note max-md:px-4">
        每周为周一至下周一（上海时间）；W1、W2、W4 分别是 cohort 周后的第 1、2、4
        个完整自然周。已成熟格子的分母固定为整个 cohort。采集覆盖不足的历史周会显示“历史数据未知”。采集起点：
        {beijingText(coverageStartedAt)}。
      </p>
      {cohorts.length === 0 ? (
        <SheetPart>
          <p role="status" className="py-6 text-center text-small">
            当前窗口内没有注册或激活 cohort。
          </p>
        </SheetPart>
      ) : (
        <Table scroll className="min-w-[650px]">
          <caption className="sr-only">按 cohort 自然周查看 W1、W2、W4 教学行为留存率</caption>
          <thead>
            <tr>
              <th className="left-0 z-2">cohort 周</th>
              <th data-number>cohort 人数</th>
              {RETENTION_WEEKS.map((week) => (
                <th key={week}>W{week}</th>
              ))}
            </tr>
          </thead>
          <tbody>
            {cohorts.map((cohort) => (
              <tr key={cohort.cohortWeek}>
                <th scope="row" className="sticky left-0 whitespace-nowrap bg-inherit">
                  <span className="block text-ink">{cohort.cohortWeek}</span>
                  <span className="block font-normal text-ink-3 text-note">
                    至 {weekEnd(cohort.cohortWeek)}（不含）
                  </span>
                </th>
                <td data-number>{formatMetricNumber(cohort.cohortUsers)}</td>
                {RETENTION_WEEKS.map((week) => (
                  <td key={week}>
                    <Cell
                      cohort={cohort}
                      cell={cohort.cells.find((cell) => cell.week === week)}
                      onSelect={() => onSelect(cohort.cohortWeek, week)}
                    />
                  </td>
                ))}
              </tr>
            ))}
          </tbody>
        </Table>
      )}
      <SheetPart>
        <p className="text-ink-3 text-note">
          本次生成：{beijingText(generatedAt)} ·
          激活周由首次有效教学动作（考勤、成长评价、已发布作业或对应成功事件）确定。
        </p>
      </SheetPart>
    </Sheet>
  );
}

const box = 'my-1.5 block w-full min-w-36 rounded-control border px-2.5 py-1.5 text-left';

function Cell({
  cohort,
  cell,
  onSelect,
}: {
  cohort: WeeklyRetentionCohort;
  cell: WeeklyRetentionCell | undefined;
  onSelect: () => void;
}) {
  if (!cell) return <span className="text-ink-3 text-small">无数据</span>;
  const name = `${cohort.cohortWeek} cohort 周 W${cell.week}`;
  // States other than MATURE show their label and target week instead of a rate, so an unfinished
  // week isn't mistaken for 0%. There is no button here, since matureCell would find nothing to
  // open.
  if (cell.state !== 'MATURE') {
    const label = weeklyStateLabel(cell.state);
    return (
      <div
        role="status"
        aria-live="off"
        aria-label={`${name}：${label}`}
        className={classNames(
          box,
          cell.state === 'UNKNOWN'
            ? 'border-warn/45 bg-warn-soft text-warn'
            : 'border-transparent bg-sunken text-ink-2',
        )}
      >
        <span className="block text-small">{label}</span>
        <span className="block text-note">
          {cell.targetWeekStart} 至 {cell.targetWeekEndExclusive}（不含）
        </span>
      </div>
    );
  }
  // The rate is taken from the report and not computed here: value 25 with 10 of 40 users shows
  // '25%' and '10/40'. Missing numbers read as 0, and a missing denominator as the size of the
  // whole cohort.
  const value = cell.value ?? 0;
  const retained = cell.retainedUsers ?? 0;
  const denominator = cell.denominator ?? cohort.cohortUsers;
  return (
    <button
      type="button"
      aria-label={`${name}，留存率 ${value}%，${retained} 人留存，共 ${denominator} 人，打开留存与未留存名单`}
      onClick={onSelect}
      style={{ backgroundColor: retentionCellColor(cell.value) }}
      className={classNames(box, 'border-line transition-colors hover:border-primary')}
    >
      <span className="block font-semibold text-ink">{value}%</span>
      <span className="block text-ink-2 text-note">
        留存 {retained}/{denominator}
      </span>
      <span className="block text-ink-3 text-note">点击查看名单</span>
    </button>
  );
}
