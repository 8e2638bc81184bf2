/*
 * Draws one figure for each metric of the overview's summary. The metric's key joins three things:
 * label and icon, what a press does, and the value or the reason why there is none. A press either
 * leads to another page or narrows the roster through the query control that is passed in.
 */
import { CalendarCheck, ListChecks, type LucideIcon, NotebookPen, Unlink } from 'lucide-react';
import { CountUp } from '#core/kit/CountUp.tsx';
import { Figure, FigureGrid } from '#core/kit/FigureGrid.tsx';
import type { CockpitMetric, RosterOverview } from '../../../contract/roster-overview.ts';
import { sectionStateLabel } from '../../../model/cockpit-labels.ts';
import type { CockpitQueryControl } from './use-cockpit-query.ts';

const COCKPIT_STAT_CARDS: { key: keyof RosterOverview['summary']; label: string; Icon: LucideIcon }[] = [
  { key: 'attendance', label: '今日出勤', Icon: CalendarCheck },
  { key: 'homework', label: '作业待交', Icon: NotebookPen },
  { key: 'followups', label: '我的待跟进', Icon: ListChecks },
  { key: 'guardianBinding', label: '家长未绑定', Icon: Unlink },
];

export function StatFigures({
  classId,
  summary,
  filter,
}: {
  classId: string;
  summary: RosterOverview['summary'];
  filter: CockpitQueryControl;
}) {
  // An empty object makes a figure that can't be pressed. The homework press stays on the page: it
  // sets a filter, which also returns the roster to page 1.
  const presses = {
    attendance: { to: `/class/attendance?classId=${classId}` },
    homework: { onClick: () => filter.change({ homework: 'BELOW_60' }) },
    followups: summary.followups.state === 'FORBIDDEN' ? {} : { to: `/class/followups?classId=${classId}` },
    guardianBinding: {},
  };
  return (
    <FigureGrid>
      {COCKPIT_STAT_CARDS.map(({ key, label, Icon }) => (
        <Figure key={key} label={label} icon={<Icon />} {...presses[key]} {...figureOf(summary[key])} />
      ))}
    </FigureGrid>
  );
}

function figureOf({ state, value, total }: CockpitMetric) {
  const reason = sectionStateLabel(state);
  // A label for the state wins over the value, even if there is one.
  if (reason) return { value: <span className="font-normal text-ink-3 text-small">{reason}</span> };
  // A missing value counts as 0. Only a null total drops the unit: 38 of 40 shows `/ 40`, and a
  // total of 0 still shows `/ 0`.
  return { value: <CountUp value={value ?? 0} />, unit: total === null ? undefined : `/ ${total}` };
}
