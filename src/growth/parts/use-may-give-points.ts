import { useLoad } from '#core/request/load.tsx';
import { useSelectedAccountId } from '#core/request/request-context.ts';
import { fetchDailyWorkContext } from '../client/daily-work-context.ts';

/** Whether the user may evaluate, redeem and edit rules, in some class at least. What one class allows, `useClassRights` says. */
export const useMayGivePoints = () =>
  useLoad(['growth', 'rights', useSelectedAccountId()], async (signal) =>
    (await fetchDailyWorkContext(signal)).some(({ canManagePoints }) => canManagePoints),
  );
