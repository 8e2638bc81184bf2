import { TableRefusal } from '../../model/import/tabular-sheet.ts';

const OF_SERVICE = ['StudentImportRequestError', 'RosterRequestError'];

/** What went wrong in a wizard that reads lists. Messages of programs are no use to a teacher. */
export function importFailure(error: unknown, fallback: string): string {
  const isForPeople = error instanceof TableRefusal || (error instanceof Error && OF_SERVICE.includes(error.name));
  return (isForPeople && (error as Error).message) || fallback;
}
