import { useState } from 'react';
import { isVersionConflictError } from '#core/request/errors.ts';
import { readPeriods, saveSchoolPeriods, type Versioned } from '../client/school-calendar.ts';
import type { PeriodDefinition } from '../contract.ts';
import { areSamePeriods, defaultPeriods, periodNameOf } from '../model/periods.ts';
import { type FormerNumbers, formerNumbersOfUsual, withAddedRowsKnown } from '../model/renumbering.ts';

type StoredPeriods = Versioned<PeriodDefinition[]>;

/** What an editor of lesson times knows of the list that it began with, and the one way in which it saves its own. */
export function useStoredPeriods(stored: StoredPeriods) {
  const [known, setKnown] = useState(stored);
  const [newer, setNewer] = useState<StoredPeriods | null>(null);

  const before = known.content.length > 0 ? known.content : defaultPeriods;

  function begin(periods: StoredPeriods) {
    setKnown(periods);
    setNewer(null);
  }

  return {
    /** What somebody else has saved since. */
    newer,
    /** To be called when the editor begins with the rows of another list. */
    begin,
    /** Which row of the known list each of the usual ones takes over. */
    takenOverByUsual: () => formerNumbersOfUsual(before),
    /**
     * `former` tells which row of the known list each one was. When somebody else has saved another list, nothing is
     * written and the error says what stands there; the next save replaces that.
     */
    async save(periods: PeriodDefinition[], former: FormerNumbers): Promise<void> {
      const origin = { periods: known.content, numbers: [...withAddedRowsKnown(former, periods, before)] };
      try {
        begin(await saveSchoolPeriods(periods, { etag: (newer ?? known).etag, origin }));
      } catch (error) {
        if (!isVersionConflictError(error)) throw error;
        const newest = await readPeriods();
        // An earlier answer was lost.
        if (areSamePeriods(newest.content, periods)) return begin(newest);
        setNewer(newest);
        const rows = newest.content.map(
          ({ periodNo, startTime }) => `${periodNameOf(periodNo, newest.content)} ${startTime.slice(0, 5)}`,
        );
        throw new Error(`节次时间已在其他页面更改为：${rows.join('、')}。再次保存会以这里的为准。`);
      }
    },
  };
}
