/*
 * Lists notes as buttons and tells the caller which one was clicked. It keeps no state: the caller
 * passes the notes and the id of the open one, and a click changes the marking only once a new
 * openId comes back.
 */
import { classNames } from '#core/kit/class-names.ts';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import type { ObservationEntry } from '../../model/observation-log.ts';

/** The notes of the chosen day, the latest on top. */
export function ObservationTimeline({
  entries,
  openId,
  onOpen,
}: {
  /**
   * Shown in the order given. Nothing is sorted here, so the caller must put the latest first.
   */
  entries: readonly ObservationEntry[];
  /**
   * Null marks no row. On rows that are not open, aria-current becomes undefined and not false,
   * which leaves the attribute out.
   */
  openId: string | null;
  onOpen: (entry: ObservationEntry) => void;
}) {
  return (
    <Sheet>
      <SheetHead title="观察时间轴" count={`${entries.length} 条`} />
      {entries.length === 0 ? (
        <SheetPart className="text-ink-3 text-small">选择日期后开始记录</SheetPart>
      ) : (
        <ul className="divide-y divide-line border-line border-t">
          {entries.map((entry) => (
            <li key={entry.id}>
              <button
                type="button"
                aria-current={entry.id === openId || undefined}
                onClick={() => onOpen(entry)}
                className={classNames(
                  'w-full px-5 py-2.5 text-left transition-colors focus-visible:-outline-offset-2 max-md:px-4',
                  entry.id === openId ? 'bg-primary-soft shadow-[inset_3px_0_var(--color-primary)]' : 'hover:bg-sunken',
                )}
              >
                <span className="block text-ink-3 text-note">{entry.date.replaceAll('-', '.')}</span>
                <span className="block font-semibold text-ink">{entry.title || '未命名观察'}</span>
                <span className="line-clamp-2 text-small">{entry.content || '暂无正文'}</span>
              </button>
            </li>
          ))}
        </ul>
      )}
    </Sheet>
  );
}
