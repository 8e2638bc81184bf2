import { useQuery, useQueryClient } from '@tanstack/react-query';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { askSilently } from '#core/request/data-client.ts';
import { hasStatus, KelvoApiError } from '#core/request/errors.ts';
import { reportApiError } from '#core/request/report-api-error.ts';
import { withTimeLimit } from '#core/request/time-limit.ts';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { listCourseware } from './courseware-client.ts';

const COURSEWARE = 'courseware';
const POLL_MS = 5_000;
const LONGEST_MS = 20_000;

export function useOwnerId(): string | undefined {
  const { session } = useSession();
  return session && sessionOwnerId(session);
}

/** Who has signed in through her school has no drop box there: it is hers, and not the school's. */
export const isClosed = (error: unknown) => error instanceof KelvoApiError && error.code === 'OWN_SIGN_IN_REQUIRED';

const isSignedOut = (error: unknown) => hasStatus(error, 401);

/** The page shows itself what fails, and not anew every five seconds; only an ended sign-in is told everywhere alike. */
const readSilently = (signal: AbortSignal) =>
  listCourseware(askSilently(signal)).catch((error: unknown) => {
    if (isSignedOut(error)) reportApiError(error);
    throw error;
  });

/** What all devices of the teacher share. It is asked for on a hidden page, too: the classroom computer has it ready. */
export function useCourseware() {
  return useQuery({
    queryKey: [COURSEWARE, useOwnerId()],
    queryFn: ({ signal }) => withTimeLimit(readSilently, LONGEST_MS, signal),
    enabled: !isGuestPreview(),
    refetchInterval: ({ state }) => !isClosed(state.error) && !isSignedOut(state.error) && POLL_MS,
    refetchIntervalInBackground: true,
  });
}

/** Asks anew; the answer to an older question under way no longer counts. */
export function useReadCourseware(): () => void {
  const queries = useQueryClient();
  return () => void queries.invalidateQueries({ queryKey: [COURSEWARE] });
}
