import { readDailyWork } from '#core/request/daily-work.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSelectedAccountId } from '#core/request/request-context.ts';
import { dailyWorkContext } from '../contract/daily-work-context.ts';

const fetchDailyWorkContext = (signal: AbortSignal) => readDailyWork(dailyWorkContext, 'context', { signal });

/** Whether the user may evaluate, redeem and edit rules, in some class at least. What a class allows, `useClassRights` says. */
export const useMayGivePoints = () =>
  useLoad(['growth', 'rights', useSelectedAccountId()], async (signal) =>
    (await fetchDailyWorkContext(signal)).some(({ canManagePoints }) => canManagePoints),
  );
