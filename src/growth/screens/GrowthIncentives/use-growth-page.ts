import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { useLoad } from '#core/request/load.tsx';
import { reportApiError } from '#core/request/report-api-error.ts';
import { useSilentRefresh } from '#core/request/use-silent-refresh.ts';
import { toastSuccess } from '#core/toasts.tsx';
import { useLatest } from '#core/use-latest.ts';
import { listGrowthBalances } from '../../client/growth-ledger.ts';
import { describeGrowthError } from '../../model/growth-errors.ts';
import { type ClassGrowth, readClassGrowth } from './read-class-growth.ts';
import {
  openShop,
  type ShopCall,
  type ShopWrite,
  sendShopWrite,
  tellElsewhere,
  useIsUnanswered,
  type WriteWords,
} from './shop/shop-writes.ts';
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
export const UNANSWERED = '还没有收到回复。恢复连接后会自动完成，不用再按一次。';

/** One class with all that the page shows of it, and the one way in which the page changes it. */
export function useGrowthPage() {
  const queries = useQueryClient();
  const { problem: classesProblem, ...classes } = useGrowthClasses();
  const classId = classes.currentClass?.id ?? '';
  const key = ['growth', 'class', classId];
  const load = useLoad(key, (signal) => readClassGrowth(classId, signal), classId !== '');

  const [said, setSaid] = useState({ ...SILENCE, classId });
  const { notice, error: lastError, isUnsynced } = said.classId === classId ? said : SILENCE;
  const isUnanswered = useIsUnanswered(classId);
  // The answer may have come while she was in another class.
  const error = lastError === UNANSWERED && !isUnanswered ? '' : lastError;
  /** Nothing, when the teacher has turned to another class meanwhile. */
  const say = useLatest((about: string, words: Partial<typeof SILENCE>) => {
    if (about === classId) setSaid({ ...SILENCE, ...words, classId });
  });

  const [isBusy, setBusy] = useState(false);
  const lock = useRef<symbol>(null);

  const problem = classesProblem ?? (load.isFetching ? null : load.error);
  /** Nothing is being written or read: an answer of now can't be older than what is shown. */
  const isCalm = load.isSuccess && !load.isFetching && !isBusy;
  useSilentRefresh(async (signal) => {
    const balances = await listGrowthBalances(classId, signal);
    if (!signal.aborted) queries.setQueryData<ClassGrowth>(key, (shown) => shown && { ...shown, balances });
  }, isCalm);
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

  /** The class is read again before it is said. */
  async function sayDone({ done = '', unread = '' }: WriteWords): Promise<true> {
    const outcome = await loadGrowthData();
    if (outcome === 'READ' && done) {
      say(classId, { notice: done });
      toastSuccess(done); // the notice may be out of sight
    }
    if (outcome === 'FAILED') say(classId, { error: unread, isUnsynced: true });
    return true;
  }

  /** `about` is for who may be busy with another child by now. */
  function sayRefused({ failure }: WriteWords, refusal: unknown, about = ''): false {
    say(classId, { error: about + describeGrowthError(refusal, failure) });
    // Mostly somebody else was first: the balances come by themselves, stock and pets do not.
    void queries.invalidateQueries({ queryKey: key, exact: true });
    return false;
  }

  const tellHere = useLatest((write: ShopWrite, refusal?: unknown, isLate?: boolean) => {
    if (write.classId !== classId) return tellElsewhere(write, refusal);
    if (refusal === undefined) return sayDone(write);
    if (isLate) tellElsewhere(write, refusal);
    else reportApiError(refusal);
    return sayRefused(write, refusal, isLate ? `${write.about}：` : '');
  });
  const isRead = load.data !== undefined;
  useEffect(() => (isRead ? openShop(tellHere) : undefined), [isRead, tellHere]);

  /** One write at a time, except that others may begin after `leave`. True once the service has done it. */
  async function runAlone(write: (leave: () => void) => Promise<boolean>): Promise<boolean> {
    if (lock.current) return false;
    const turn = Symbol();
    lock.current = turn;
    setBusy(true);
    say(classId, SILENCE);
    const leave = () => {
      if (lock.current !== turn) return;
      lock.current = null;
      setBusy(false);
    };
    return write(leave).finally(leave);
  }

  const runLockedWrite = (send: () => Promise<unknown>, words: WriteWords) =>
    runAlone(() =>
      send().then(
        () => sayDone(words),
        (refusal) => sayRefused(words, refusal),
      ),
    );

  /** Nothing is said to be done or refused before the service has answered, however long that takes. */
  const runShopWrite = (write: ShopCall) =>
    runAlone((leave) =>
      sendShopWrite({ ...write, classId, className: classes.currentClass?.name ?? '' }, () => {
        leave();
        say(classId, { error: UNANSWERED });
      }),
    );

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
    isUnanswered,
    isUnsynced,
    complain: (text: string) => say(classId, { error: text }),
    forgetError: () => setSaid((last) => ({ ...last, error: '' })),
    loadGrowthData,
    runLockedWrite,
    runShopWrite,
    readAgain() {
      if (classesProblem) classes.readAgain();
      else void loadGrowthData();
    },
  };
}

export type GrowthPage = ReturnType<typeof useGrowthPage>;
