import { keepPreviousData, useQuery, useQueryClient } from '@tanstack/react-query';
import { fewAtOnce } from '#core/few-at-once.ts';
import { hasStatus } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { toastError, toastSuccess } from '#core/toasts.tsx';
import { listGuardianLinks } from '#roster/client/guardians.ts';
import { listClassStudents } from '#roster/client/students.ts';
import type { GuardianLink } from '#roster/contract/guardians.ts';
import type { RosterStudent } from '#roster/contract.ts';
import { listGuardianCampaigns, listGuardianClaims, listGuardianCoverage } from '../../client/guardian-contact.ts';

const READS_AT_ONCE = 6;
const LONGEST_LOAD_MS = 30_000;

async function readClass(classId: string, signal: AbortSignal) {
  const [students, campaigns, claims, coverage] = await Promise.all([
    listClassStudents(classId, signal),
    listGuardianCampaigns(classId, false, signal),
    listGuardianClaims(classId, 'PENDING', signal),
    listGuardianCoverage(classId, signal),
  ]);
  return { students, campaigns, claims, coverage };
}

const isActive = ({ status }: GuardianLink) => status === 'ACTIVE';

/** The parents of each student. A club has members from several classes: whose family she may not see is null. */
async function readFamilies(students: readonly RosterStudent[], signal: AbortSignal) {
  const inTurn = fewAtOnce(READS_AT_ONCE);
  const readFamily = (studentId: string) =>
    listGuardianLinks(studentId, false, signal, () => {}).then(
      (links) => links.filter(isActive),
      (error) => {
        if (hasStatus(error, 403)) return null;
        throw error;
      },
    );
  const families = await Promise.all(students.map(async ({ id }) => [id, await inTurn(() => readFamily(id))] as const));
  return new Map(families);
}

/** A read that hangs would keep the page from being read again; of many, the first that fails ends the others. */
async function readInTime<Data>(signal: AbortSignal, read: (signal: AbortSignal) => Promise<Data>): Promise<Data> {
  const reading = new AbortController();
  const timer = setTimeout(() => reading.abort(new Error('读取超时，请重试。')), LONGEST_LOAD_MS);
  signal.addEventListener('abort', () => reading.abort(signal.reason));
  try {
    return await read(reading.signal);
  } finally {
    clearTimeout(timer);
    reading.abort();
  }
}

/** The parents of a class, and the one way in which the page changes something about them: one write at a time. */
export function useClassGuardians(classId: string) {
  const load = useLoad(['class-guardians', classId], (signal) =>
    readInTime(signal, (reading) => readClass(classId, reading)),
  );
  const { data, dataUpdatedAt } = load;
  // A read for each student, after each load: whoever waits for the teacher's word must not wait for these too.
  const familiesKey = ['class-guardians', classId, 'families', dataUpdatedAt];
  const families = useQuery({
    queryKey: familiesKey,
    queryFn: ({ signal }) => readInTime(signal, (reading) => readFamilies(data?.students ?? [], reading)),
    enabled: data !== undefined,
    placeholderData: keepPreviousData,
  });
  const queries = useQueryClient();
  const { isSaving: isBusy, save } = useSaving({ say: toastError });

  /** What was just decided about one student shows before all the others are read again. */
  async function showParentsOf(studentId: string) {
    const theirs = await listGuardianLinks(studentId, false).catch(() => undefined);
    if (!theirs || !families.data) return;
    await queries.cancelQueries({ queryKey: familiesKey });
    queries.setQueryData(familiesKey, new Map(families.data).set(studentId, theirs.filter(isActive)));
  }

  /** `done` is what to say afterwards; given as a function it hears what the service answered. */
  const write = <Answer>(
    send: () => Promise<Answer>,
    done: string | ((answer: Answer) => unknown),
    failure: string,
  ): Promise<boolean> =>
    save(async () => {
      const answer = await send();
      if (typeof done === 'string') toastSuccess(done);
      else await done(answer);
      await load.refetch();
    }, failure);

  return { classId, load, families, isReading: load.isFetching || families.isFetching, isBusy, write, showParentsOf };
}

export type ClassGuardians = ReturnType<typeof useClassGuardians>;
