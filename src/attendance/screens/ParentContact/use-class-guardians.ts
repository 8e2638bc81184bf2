import { useState } from 'react';
import { fewAtOnce } from '#core/few-at-once.ts';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { toastError, toastSuccess } from '#core/toasts.tsx';
import { listGuardianLinks } from '#roster/client/guardians.ts';
import { listClassStudents } from '#roster/client/students.ts';
import { listGuardianCampaigns, listGuardianClaims, listGuardianCoverage } from '../../client/guardian-contact.ts';

const READS_AT_ONCE = 6;
const LONGEST_LOAD_MS = 30_000;

async function readClass(classId: string, signal: AbortSignal) {
  const [roster, campaigns, claims, coverage] = await Promise.all([
    listClassStudents(classId, signal),
    listGuardianCampaigns(classId, false, signal),
    listGuardianClaims(classId, 'PENDING', signal),
    listGuardianCoverage(classId, signal),
  ]);
  if (roster.kind === 'unavailable') throw Object.assign(new Error(roster.message), { httpStatus: roster.httpStatus });
  const { students } = roster;
  const inTurn = fewAtOnce(READS_AT_ONCE);
  const links = await Promise.all(students.map(({ id }) => inTurn(() => listGuardianLinks(id, false, signal))));
  return { students, campaigns, claims, coverage, links: links.flat().filter(({ status }) => status === 'ACTIVE') };
}

/** A read that hangs would keep the page from being read again. */
async function readInTime(classId: string, signal: AbortSignal) {
  const reading = new AbortController();
  const timer = setTimeout(() => reading.abort(new Error('读取超时，请重试。')), LONGEST_LOAD_MS);
  signal.addEventListener('abort', () => reading.abort(signal.reason));
  try {
    return await readClass(classId, reading.signal);
  } finally {
    clearTimeout(timer);
  }
}

/** The parents of a class, and the one way in which the page changes something about them: one write at a time. */
export function useClassGuardians(classId: string) {
  const load = useLoad(['class-guardians', classId], (signal) => readInTime(classId, signal));
  const [isBusy, setBusy] = useState(false);

  /** `done` is what to say afterwards; given as a function it hears what the service answered. */
  async function write<Answer>(
    send: () => Promise<Answer>,
    done: string | ((answer: Answer) => void),
    failure: string,
  ): Promise<void> {
    if (isBusy) return;
    setBusy(true);
    try {
      const answer = await send();
      if (typeof done === 'string') toastSuccess(done);
      else done(answer);
      await load.refetch();
    } catch (error) {
      toastError(messageOf(error, failure));
    } finally {
      setBusy(false);
    }
  }

  return { classId, load, isBusy, write };
}

export type ClassGuardians = ReturnType<typeof useClassGuardians>;
