import { trackUsage, trackUsageFailure } from './usage-events.ts';

/** Does what a teacher asked for and records how it went, under the page on which she asked: she may have left it since. */
export async function trackOutcome<Answer>(eventName: string, action: () => Promise<Answer>): Promise<Answer> {
  const route = location.pathname;
  const answer = await action().catch((error: unknown) => {
    trackUsageFailure(eventName, { route });
    throw error;
  });
  trackUsage(eventName, { route });
  return answer;
}
