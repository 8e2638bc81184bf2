import { useEffect, useState } from 'react';
import { isAbortError } from '#core/request/errors.ts';
import { fetchInvitationOverview, listInvitationLinks } from '../../client/platform-api.ts';
import type { InvitationLinkPage, InvitationOverview } from '../../contract/referrals.ts';

type Result = { overview: InvitationOverview; links: InvitationLinkPage } | { error: unknown };

/** Both lists of the page, read together. What is shown stays until the next answers are there. */
export function useInvitations({ days, query, offset }: { days: number; query: string; offset: number }) {
  const [reloads, setReloads] = useState(0);
  const [result, setResult] = useState<Result>();

  // biome-ignore lint/correctness/useExhaustiveDependencies: another press of 重试 reads once more
  useEffect(() => {
    const request = new AbortController();
    const { signal } = request;
    const reads = [
      fetchInvitationOverview(days, signal),
      listInvitationLinks({ days, query, offset }, signal),
    ] as const;
    Promise.all(reads).then(
      ([overview, links]) => signal.aborted || setResult({ overview, links }),
      (error) => signal.aborted || isAbortError(error) || setResult({ error }),
    );
    return () => request.abort();
  }, [days, query, offset, reloads]);

  return { result, reload: () => setReloads((count) => count + 1) };
}
