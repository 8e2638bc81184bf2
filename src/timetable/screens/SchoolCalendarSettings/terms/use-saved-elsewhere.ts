import { useEffect } from 'react';
import { useLatest } from '#core/use-latest.ts';
import { onSchoolCalendarChanged } from '../../../client/calendar-changes.ts';

/**
 * The settings that open over this page can save the same records. What is unchanged here follows what they have saved:
 * otherwise the next save here would undo it.
 */
export function useSavedElsewhere<Stored>(
  isUnsaved: boolean,
  read: () => Promise<Stored>,
  take: (stored: Stored) => void,
) {
  const follow = useLatest(async () => {
    if (isUnsaved) return;
    const stored = await read().catch(() => undefined);
    if (stored !== undefined) apply(stored);
  });
  const apply = useLatest((stored: Stored) => isUnsaved || take(stored));
  useEffect(() => onSchoolCalendarChanged(() => void follow()), [follow]);
}
