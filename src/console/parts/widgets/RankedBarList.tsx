/**
 * Lists rows with their rank, label, formatted count and a bar that compares them. The rank is the
 * position in `rows`: nothing is sorted here, so the caller must pass them in the order wanted.
 * `barLengths` works out the widths beforehand, and the list picks them up by index. With
 * `onSelect` each row becomes a button that reports its `key`; without it the rows are plain text.
 */
export interface RankedRow {
  key: string;
  label: string;
  /** At the right, as a formatted count. */
  hint: string;
  value: number;
}

/** How long each row's bar is, in percent of the longest: never so short that nothing is seen. */
function barLengths(rows: readonly Pick<RankedRow, 'value'>[]): number[] {
  // The 1 keeps rows of zeros from dividing by zero.
  const scale = Math.max(1, ...rows.map(({ value }) => value));
  // Values 200, 50 and 1 become 100, 25 and 2: the last would round to 1 and is lifted to 2. A
  // zero gets 2 as well.
  return rows.map(({ value }) => Math.max(2, Math.round((value / scale) * 100)));
}

export function RankedBarList({
  rows,
  emptyLabel,
  onSelect,
}: {
  rows: readonly RankedRow[];
  emptyLabel: string;
  onSelect?: (key: string) => void;
}) {
  if (rows.length === 0) return <p className="py-6 text-center text-ink-3 text-small">{emptyLabel}</p>;
  const lengths = barLengths(rows);
  return (
    <ol className="flex flex-col gap-1">
      {rows.map(({ key, label, hint }, index) => {
        const content = (
          <>
            <span className="flex items-baseline gap-2 text-small">
              <span className="w-4 shrink-0 text-ink-3 text-note">{index + 1}</span>
              <span className="min-w-0 flex-1 truncate text-ink">{label}</span>
              <span className="text-ink-2">{hint}</span>
            </span>
            <span aria-hidden="true" className="mt-1 ml-6 block h-1 overflow-hidden rounded-full bg-sunken">
              <span className="block h-full rounded-full bg-chart-1" style={{ width: `${lengths[index]}%` }} />
            </span>
          </>
        );
        return (
          <li key={key}>
            {onSelect ? (
              <button
                type="button"
                title={`${label} · ${hint}`}
                onClick={() => onSelect(key)}
                className="-mx-2 block w-[calc(100%+1rem)] rounded-control px-2 py-1.5 text-left transition-colors hover:bg-sunken"
              >
                {content}
              </button>
            ) : (
              <div className="py-1.5">{content}</div>
            )}
          </li>
        );
      })}
    </ol>
  );
}
