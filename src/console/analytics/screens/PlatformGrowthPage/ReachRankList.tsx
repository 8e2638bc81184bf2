/*
 * Ranks rows by the teachers they have reached and draws them as pressable bars. reachRows turns
 * rows of some shape into ReachRow, sorts a fresh array, so the caller's own keeps its order, and
 * cuts it to the limit. ReachRankList numbers the rows as they come and neither sorts nor cuts, so
 * it should be given what reachRows returns.
 */
import { countText } from '../../../model/people-texts.ts';

const MOST_RANKED = 5;

export interface ReachRow {
  name: string;
  teachers: number;
  events: number;
}

/** The five that most teachers have reached. */
export const reachRows = <Row,>(rows: readonly Row[], read: (row: Row) => ReachRow): ReachRow[] =>
  rows
    .map(read)
    .sort((one, other) => other.teachers - one.teachers)
    .slice(0, MOST_RANKED);

export function ReachRankList({
  title,
  rows,
  onSelect,
}: {
  title: string;
  rows: readonly ReachRow[];
  onSelect: (row: ReachRow) => void;
}) {
  // The longest bar belongs to the largest number. With 9, 5 and 0 teachers the widths are 100%,
  // about 55.6% and 5%, the least width that keeps a bar visible. The 1 guards against dividing by
  // zero when all counts are 0, and against -Infinity for an empty list.
  const scale = Math.max(1, ...rows.map(({ teachers }) => teachers));
  return (
    <section aria-label={title} className="min-w-0">
      <h4 className="text-small">{title}</h4>
      {rows.length === 0 ? <p className="py-6 text-center text-ink-3 text-small">暂无记录。</p> : null}
      <ol className="mt-1 flex flex-col">
        {rows.map((row, index) => {
          // The name is also the React key, so two rows of one list must not share it. The row is
          // kept whole because onSelect hands it back as it came.
          const { name, teachers, events } = row;
          return (
            <li key={name}>
              <button
                type="button"
                aria-label={`查看${name}详情`}
                data-tooltip={`${name}\n触达教师 ${countText(teachers)} 人\n发生次数 ${countText(events)} 次`}
                data-tooltip-soon
                onClick={() => onSelect(row)}
                className="-mx-2 block w-[calc(100%+1rem)] rounded-control px-2 py-1.5 text-left transition-colors hover:bg-sunken"
              >
                <span className="flex items-baseline gap-2 text-small">
                  <span className="w-4 shrink-0 text-ink-3 text-note">{index + 1}</span>
                  <span className="min-w-0 flex-1 truncate text-ink">{name}</span>
                  <span className="text-ink">{countText(teachers)}</span>
                </span>
                <span className="ml-6 flex items-center gap-3">
                  <span aria-hidden="true" className="h-1 flex-1 overflow-hidden rounded-full bg-sunken">
                    <span
                      className="block h-full rounded-full bg-chart-1"
                      style={{ width: `${Math.max(5, (teachers / scale) * 100)}%` }}
                    />
                  </span>
                  <span className="min-w-16 text-right text-ink-3 text-note">{countText(events)} 次</span>
                </span>
              </button>
            </li>
          );
        })}
      </ol>
    </section>
  );
}
