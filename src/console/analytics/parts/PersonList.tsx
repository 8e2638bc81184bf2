/*
 * Lists teachers with the moments that belong to each, and steps through such a list page by page.
 * The caller supplies the people, the note and any further content; this code lays them out, links
 * the names and writes the times as Beijing time. List and pager are separate, so the caller joins
 * them through the offset.
 */
import type { ReactNode } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { momentText } from '#core/time/moment-text.ts';
import { UserLink } from './UserLink.tsx';

/**
 * The zone is fixed, so a moment reads the same wherever the browser is.
 */
export const beijingText = (time: string | null) => momentText(time, 'Asia/Shanghai');

export interface ListedPerson {
  /**
   * Also the key of the list item, so a person may appear only once in a list. In the same way the
   * labels of one person's facts must differ.
   */
  userId: number;
  displayName: string;
  note: ReactNode;
  /** What happened when. */
  facts: readonly (readonly [label: string, at: string | null])[];
  /**
   * Stands below the facts, inside the person's item.
   */
  children?: ReactNode;
}

/** Teachers in a detail sheet, each with the moments that matter there. */
export function PersonList({ people, emptyLabel }: { people: readonly ListedPerson[]; emptyLabel: string }) {
  // Returns before the list, so an empty one leaves no bare `ul` behind.
  if (people.length === 0) return <p className="py-8 text-center text-ink-3 text-small">{emptyLabel}</p>;
  return (
    <ul className="my-2 divide-y divide-line">
      {people.map(({ userId, displayName, note, facts, children }) => (
        <li key={userId} className="py-3">
          <p className="font-semibold">
            <UserLink userId={userId}>{displayName}</UserLink>
          </p>
          <p className="wrap-anywhere text-ink-3 text-note">{note}</p>
          <dl className="mt-1.5 grid grid-cols-2 gap-x-4 gap-y-1.5">
            {facts.map(([label, at]) => (
              <div key={label}>
                <dt className="text-ink-3 text-note">{label}</dt>
                <dd className="text-ink text-small">{beijingText(at)}</dd>
              </div>
            ))}
          </dl>
          {children}
        </li>
      ))}
    </ul>
  );
}

/**
 * For answers that tell only whether more follows, not how many there are, so it cannot show a
 * total.
 */
export function PersonPager({
  page: { offset, hasMore },
  size,
  onChange,
}: {
  page: { offset: number; hasMore: boolean };
  size: number;
  onChange: (offset: number) => void;
}) {
  return (
    <div className="flex justify-end gap-2">
      <Button variant="secondary" size="sm" disabled={offset <= 0} onClick={() => onChange(Math.max(0, offset - size))}>
        上一页
      </Button>
      <Button variant="secondary" size="sm" disabled={!hasMore} onClick={() => onChange(offset + size)}>
        下一页
      </Button>
    </div>
  );
}
