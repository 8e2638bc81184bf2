/*
 * Reads the students of each class and joins them into one list in the order of the classes, with
 * the id and name of the class on each entry; a read that fails rejects the whole.
 */
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { fewAtOnce } from '#core/few-at-once.ts';
import { listClassStudents } from '#roster/client/students.ts';
import type { RosterEntry } from '../../../model/score-sheet/match-score-rows.ts';

const CLASSES_AT_ONCE = 4;

/** The students of all the classes. A school has sixty: they are read a few at a time. */
export async function readRosters(classes: readonly ClassRecord[], signal: AbortSignal): Promise<RosterEntry[]> {
  const takeTurns = fewAtOnce(CLASSES_AT_ONCE);
  const rosters = await Promise.all(
    classes.map(({ id: classGroupId, name: className }) =>
      takeTurns(async () => {
        // A turn can come long after the caller gave up, so the signal is asked again before each
        // request.
        signal.throwIfAborted();
        const roster = await listClassStudents(classGroupId, signal);
        return roster.map(({ id, studentNo, fullName }) => ({
          id,
          studentNo,
          fullName,
          classGroupId,
          className,
        }));
      }),
    ),
  );
  return rosters.flat();
}
