/** Figures at the head of a detail sheet, three in a row. */
export function DetailMetricTiles({ items }: { items: readonly { label: string; value: string | number }[] }) {
  // Each tile draws just its top and left border and is shifted by one pixel, so that the
  // outermost lines slip under the frame and are cut off by `overflow-hidden`. What remains are
  // the lines between tiles. The label is the React key and must not occur twice.
  return (
    <dl className="grid grid-cols-3 overflow-hidden rounded-sheet border border-line">
      {items.map(({ label, value }) => (
        <div
          key={label}
          className="-mt-px -ml-px min-w-0 border-line-strong border-t border-l border-dashed px-3 py-2.5 max-md:px-2"
        >
          <dt className="text-small">{label}</dt>
          <dd className="wrap-anywhere font-semibold text-dialog text-ink max-md:text-lead">{value}</dd>
        </div>
      ))}
    </dl>
  );
}

export interface DetailRow {
  key: string;
  primary: string;
  /**
   * Left out or empty, the row has a single line.
   */
  secondary?: string;
  value: string | number;
}

export function DetailRowList({
  heading,
  rows,
  emptyLabel,
}: {
  heading: string;
  /**
   * Shown in the order given. When there are none, the heading stays and `emptyLabel` stands
   * beneath it.
   */
  rows: readonly DetailRow[];
  emptyLabel: string;
}) {
  return (
    <section className="mt-5">
      <h3 className="font-semibold text-ink text-small">{heading}</h3>
      {rows.length === 0 ? (
        <p className="py-6 text-center text-ink-3 text-small">{emptyLabel}</p>
      ) : (
        <ul className="mt-1 divide-y divide-line">
          {rows.map(({ key, primary, secondary, value }) => (
            <li key={key} className="flex items-center gap-3 py-2">
              <span className="min-w-0 flex-1">
                <span className="block truncate text-ink">{primary}</span>
                {secondary ? <span className="block text-ink-3 text-note">{secondary}</span> : null}
              </span>
              <span className="text-ink">{value}</span>
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}
