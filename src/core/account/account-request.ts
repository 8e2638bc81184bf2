import { isRecord } from '#core/is-record.ts';
import { isAbortError, KelvoApiError, throwApiError } from '#core/request/errors.ts';
import { rawFetch, readJson } from '#core/request/transport.ts';

interface AccountRequest {
  method?: 'GET' | 'POST' | 'PUT' | 'PATCH';
  body?: object;
  signal?: AbortSignal;
}

/**
 * A call about the user's own account: it works on every page and in no business account. Gives the whole answer,
 * or fails with the service's message, else with `fallbackMessage`. Pages show it beside the field.
 */
export async function accountRequest(
  path: string,
  fallbackMessage: string,
  { method = 'GET', body, signal }: AccountRequest = {},
): Promise<Record<string, unknown>> {
  let response: Response;
  let answer: unknown;
  try {
    response = await rawFetch(path, {
      method,
      signal,
      credentials: 'include',
      cache: 'no-store',
      headers: { Accept: 'application/json', ...(body && { 'Content-Type': 'application/json' }) },
      body: body && JSON.stringify(body),
    });
    answer = await readJson(response);
  } catch (error) {
    throw isAbortError(error) ? error : new KelvoApiError({ message: fallbackMessage }, null);
  }
  if (response.ok && isRecord(answer) && answer.ok === true) return answer;
  throwApiError(response, answer, fallbackMessage);
}
