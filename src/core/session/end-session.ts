import { isRecord } from '#core/is-record.ts';
import { throwApiError } from '#core/request/errors.ts';
import { rawFetch, readJson } from '#core/request/transport.ts';
import { sendUsageEvents } from '#core/telemetry/usage-events.ts';

/** Ends the session at the service. Works without one, too: whoever was stopped halfway presses the button again. */
export async function endSession(fallbackMessage: string): Promise<void> {
  sendUsageEvents(); // afterwards nobody would have done it
  const response = await rawFetch('/api/logout', {
    method: 'POST',
    credentials: 'include',
    headers: { Accept: 'application/json' },
  });
  const body = await readJson(response);
  if (!response.ok || (isRecord(body) && body.ok === false)) throwApiError(response, body, fallbackMessage);
}
