import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { isAnswered } from '#attendance/client/daily-work.ts';
import { useLoad } from '#core/request/load.tsx';
import { reportApiError } from '#core/request/report-api-error.ts';
import { useSilentRefresh } from '#core/request/use-silent-refresh.ts';
import { toastSuccess } from '#core/toasts.tsx';
import { useLatest } from '#core/use-latest.ts';
import { listGrowthBalances } from '../../client/growth-ledger.ts';
import { describeGrowthError } from '../../model/growth-errors.ts';
import { type ClassGrowth, readClassGrowth } from './read-class-growth.ts';
import { createUnansweredWrites, type OnceOnly } from './unanswered-writes.ts';
import { useGrowthClasses } from './use-growth-classes.ts';

const NOTHING: ClassGrowth = {
  rules: [],
  activeRules: [],
  balances: [],
  rewards: [],
  redemptions: [],
  schemes: [],
  petProfiles: [],
  petCards: [],
  petRequests: [],
  islandPets: [],
};
const SILENCE = { notice: '', error: '', isUnsynced: false };

/** What a write says when it is done, when it failed without a reason, and when only the result could not be read. */
interface WriteWords {
  done?: string;
  failure: string;
  unread?: string;
  /** Given for what must not be done twice. */
  once?: OnceOnly;
}

/** One class with all that the page shows of it, and the one way in which the page changes it. */
export function useGrowthPage() {
  const queries = useQueryClient();
  const { problem: classesProblem, ...classes } = useGrowthClasses();
  const classId = classes.currentClass?.id ?? '';
  const key = ['growth', 'class', classId];
  const load = useLoad(key, (signal) => readClassGrowth(classId, signal), classId !== '');

  const [said, setSaid] = useState({ ...SILENCE, classId });
  const { notice, error, isUnsynced } = said.classId === classId ? said : SILENCE;
  /** Nothing, when the teacher has turned to another class meanwhile. */
  const say = useLatest((about: string, words: Partial<typeof SILENCE>) => {
    if (about === classId) setSaid({ ...SILENCE, ...words, classId });
  });

  const [isBusy, setBusy] = useState(false);
  const lock = useRef(false);
  const [unanswered] = useState(createUnansweredWrites);

  const problem = classesProblem ?? (load.isFetching ? null : load.error);
  /** Nothing is being written or read: an answer of now can't be older than what is shown. */
  const isCalm = load.isSuccess && !load.isFetching && !isBusy;
  useSilentRefresh(async (signal) => {
    const balances = await listGrowthBalances(classId, signal);
    if (!signal.aborted) queries.setQueryData<ClassGrowth>(key, (shown) => shown && { ...shown, balances });
  }, isCalm);
  const sayDone = useLatest((growth: ClassGrowth) => {
    for (const text of unanswered.findDone(growth).filter(Boolean)) {
      say(classId, { notice: text });
      toastSuccess(text);
    }
  });
  useEffect(() => load.data && sayDone(load.data), [load.data, sayDone]);

  /** What is shown stays when it fails. */
  async function loadGrowthData(): Promise<'READ' | 'FAILED' | 'LEFT'> {
    await queries.refetchQueries({ queryKey: key, exact: true, type: 'active' });
    const state = queries.getQueryState(key);
    if (!state) return 'LEFT';
    if (state.status === 'error') return 'FAILED';
    say(classId, SILENCE);
    void queries.invalidateQueries({ queryKey: ['growth', 'ranking', classId] });
    return 'READ';
  }

  /** One write at a time, after which the class is read again. True once the service has done it. */
  async function runLockedWrite(
    send: (idempotencyKey?: string) => Promise<unknown>,
    { done = '', failure, unread = '', once }: WriteWords,
  ) {
    if (lock.current) return false;
    lock.current = true;
    setBusy(true);
    say(classId, SILENCE);
    try {
      await send(once && unanswered.begin(once, load.data ?? NOTHING, done));
      if (once) unanswered.end(once);
      const outcome = await loadGrowthData();
      if (outcome === 'READ' && done) {
        say(classId, { notice: done });
        toastSuccess(done); // the notice may be out of sight
      }
      if (outcome === 'FAILED') say(classId, { error: unread, isUnsynced: true });
      return true;
    } catch (refusal) {
      if (isAnswered(refusal)) {
        if (once) unanswered.end(once);
      } else {
        // What has been done shows in the class, whatever became of the answer.
        const growth = (await loadGrowthData()) === 'READ' && queries.getQueryData<ClassGrowth>(key);
        if (growth) sayDone(growth);
        if (once && !unanswered.isWaiting(once)) return true;
        if (once) reportApiError(refusal);
      }
      say(classId, { error: describeGrowthError(refusal, failure) });
      // Mostly somebody else was first: the balances come by themselves, stock and pets do not.
      if (isAnswered(refusal)) void queries.invalidateQueries({ queryKey: key, exact: true });
      return false;
    } finally {
      lock.current = false;
      setBusy(false);
    }
  }

  return {
    ...classes,
    classId,
    ...(load.data ?? NOTHING),
    /** Nothing is known of the class yet. */
    isLoading: classId === '' ? !classes.isRead : load.data === undefined && load.isFetching,
    isReading: load.isFetching,
    isBusy,
    isCalm,
    problem,
    /** While something is being written, too: then it waits its turn. */
    canWrite: classes.canManagePoints && !problem && load.data !== undefined,
    notice,
    error,
    isUnsynced,
    complain: (text: string) => say(classId, { error: text }),
    forgetError: () => setSaid((last) => ({ ...last, error: '' })),
    loadGrowthData,
    runLockedWrite,
    readAgain() {
      if (classesProblem) classes.readAgain();
      else void loadGrowthData();
    },
  };
}

export type GrowthPage = ReturnType<typeof useGrowthPage>;
