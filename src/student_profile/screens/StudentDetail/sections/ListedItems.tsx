import type { ReactNode } from 'react';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';

const MOST = 2;

/** The latest two; the others are at the source. */
export function ListedItems<Item>({
  items,
  emptyTitle,
  more,
  children,
}: {
  items: readonly Item[];
  emptyTitle: string;
  more: (count: number) => string;
  children: (item: Item) => ReactNode;
}) {
  if (items.length === 0) return <StatusPanel compact title={emptyTitle} />;
  return (
    <>
      <ul className="flex flex-col gap-3">{items.slice(0, MOST).map(children)}</ul>
      {items.length > MOST && <p className="mt-3 text-ink-3 text-note">{more(items.length - MOST)}</p>}
    </>
  );
}
