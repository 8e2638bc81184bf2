/*
 * Renders a summary of the class from the page state it is given: a tile for attendance, one for
 * handed-in homework, one for the points of the whole class, and a bar for each student group. The
 * view keeps no state and sends no actions, so its figures are worked out afresh from `students`
 * on each render. The bars compare the groups with one another, as the group with the most points
 * sets the full width.
 */
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { countAssignmentStatuses } from '../../../model/ledger-reference.ts';
import { ReferenceNote, ReferenceSection, ReferenceStatTile, StatTiles } from '../pieces.tsx';
import { type ReferenceViewProps, sumOf } from '../reference-page.ts';

/**
 * Percent of the track's width, so that a group with 0 points still shows a sliver of bar.
 */
const SHORTEST_BAR = 8;

export function ReferenceInsightsView({ state }: ReferenceViewProps) {
  const { students, attendancePhase } = state;
  const isSubmitted = attendancePhase === 'SUBMITTED';
  // The Set drops repeated names and keeps the order in which groups first appear among the
  // students.
  const groups = [...new Set(students.map(({ group }) => group))].map((name) => ({
    name,
    points: sumOf(
      students.filter(({ group }) => group === name),
      ({ points }) => points,
    ),
  }));
  // The 1 keeps the division below from being by zero when there are no students or no points.
  // With totals of 30 and 12 the bars are 100% and 40% wide; a total of 1 beside 30 would round to
  // 3% and is raised to 8%.
  const most = Math.max(1, ...groups.map(({ points }) => points));
  return (
    <>
      <StatTiles>
        <ReferenceStatTile
          label="今日考勤"
          value={isSubmitted ? '已提交' : '待确认'}
          tone={isSubmitted ? 'success' : 'warning'}
        />
        <ReferenceStatTile
          label="作业已交"
          value={countAssignmentStatuses(state).SUBMITTED}
          hint={`共 ${students.length} 人`}
        />
        <ReferenceStatTile label="班级成长值" value={sumOf(students, ({ points }) => points)} tone="success" />
      </StatTiles>
      <ReferenceSection title="小组成长概览" description="只呈现可行动信息，不制造趋势结论">
        <ul className="flex flex-col gap-3 rounded-sheet border border-line bg-sheet p-3">
          {groups.map(({ name, points }) => (
            <li key={name} className="text-small">
              <span className="flex justify-between">
                <span className="text-ink">{name}</span>
                {points}
              </span>
              <span className="mt-1 block h-1.5 rounded-full bg-sunken">
                <span
                  className="block h-full rounded-full bg-chart-1"
                  style={{ width: `${Math.max(SHORTEST_BAR, Math.round((points / most) * 100))}%` }}
                />
              </span>
            </li>
          ))}
        </ul>
      </ReferenceSection>
      <ReferenceNote tone="blue">正式分析应从考勤、作业、成绩与成长事实聚合，不在前端保存第二份统计源。</ReferenceNote>
      <StatusPanel compact title="更多分析按决策价值接入" description="不为填满页面生成无用途图表。" />
    </>
  );
}
