import { fetchInvitationOverview, listInvitationLinks } from '../../client/platform-api.ts';
import { usePanelState } from '../../parts/widgets/use-panel-state.ts';

/** Both lists of the page, read together. What is shown stays until the next answers are there. */
export const useInvitations = ({ days, query, offset }: { days: number; query: string; offset: number }) =>
  usePanelState(
    async (signal) => {
      const [overview, links] = await Promise.all([
        fetchInvitationOverview(days, signal),
        listInvitationLinks({ days, query, offset }, signal),
      ]);
      return { overview, links };
    },
    [days, query, offset],
    { fallback: '请稍后重试', staysMeanwhile: true },
  );
