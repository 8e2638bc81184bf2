import type { QueryClient } from '@tanstack/react-query';
import { type HoldingStore, holdingStore } from '#core/browser-store.ts';
import { hasStatus } from '#core/request/errors.ts';
import { reportApiError } from '#core/request/report-api-error.ts';
import { updateStudentBasicInfo } from '#roster/client/students.ts';
import type { RosterStudent } from '#roster/contract.ts';
import { classRosterKey } from '#roster/parts/use-class-roster.ts';
import { type DormitorySettings, dormitorySettingsStore } from '../../model/dormitory/dormitory-settings.ts';
import { type Resident, residentsOf } from '../../model/dormitory/rooms.ts';

const stores = new Map<string, HoldingStore<DormitorySettings>>();

/** One for each class while the page lives: it may hold what the browser refused. */
export function dormitorySettingsOf(classId: string): HoldingStore<DormitorySettings> {
  const store = stores.get(classId) ?? holdingStore(dormitorySettingsStore(classId));
  stores.set(classId, store);
  return store;
}

/** What went wrong with the rooms, the page says in its own words. */
function reportSessionEnd(error: unknown) {
  if (hasStatus(error, 401)) reportApiError(error);
}

type Home = Pick<Resident, 'dormitory'> & Partial<Pick<Resident, 'residencyType'>>;

/** What an operation works with: where the students live at that moment, and how their rooms are arranged. */
export interface DormitoryRecords {
  residents(): Resident[];
  settings: HoldingStore<DormitorySettings>;
  /** Into the student's record. */
  write(student: Resident, home: Home): Promise<void>;
}

/** What it writes shows on the page as long as that is open; the writing itself doesn't need it. */
export function openRecords(queries: QueryClient, classId: string): DormitoryRecords {
  const key = classRosterKey(classId);
  let students = queries.getQueryData<RosterStudent[]>(key) ?? [];
  return {
    residents: () => residentsOf(students),
    settings: dormitorySettingsOf(classId),
    async write({ id, version }, home) {
      const answer = await updateStudentBasicInfo(id, version, home, reportSessionEnd);
      const withHome = (list: RosterStudent[]) =>
        list.map((student) => (student.id === id ? { ...student, ...home, version: answer.version } : student));
      students = withHome(students);
      queries.setQueryData<RosterStudent[]>(key, (shown) => shown && withHome(shown));
    },
  };
}
