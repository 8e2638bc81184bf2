import { isRecord } from '#core/is-record.ts';
import { isAbortError, KelvoApiError, throwApiError } from './errors.ts';
import { reportApiError } from './report-api-error.ts';
import { apiFetch, type RequestTarget, readJson } from './transport.ts';

/** How an area speaks of what failed. */
export interface FailureWords {
  /** The name of its failures, in place of `KelvoApiError`. */
  name?: string;
  /** Said when no answer came: a failure without `status`. Else that is the browser's own error, or the transport's. */
  unreachable?: string;
  /** In place of what the service says. */
  wordsFor?: (refusal: KelvoApiError) => string | undefined;
}

const silent = new WeakSet<AbortSignal>();

/** Failures of requests with this signal are not shown: nobody waits for their answers. */
export function askSilently(signal: AbortSignal): AbortSignal {
  silent.add(signal);
  return signal;
}

/**
 * A client of one area: JSON in, the answer's `data` out. Failures are shown here, once, and thrown on: a page never
 * shows them as a toast again. Where it shows them in its own place, `report` does nothing. `fallbackMessage` stands in
 * when the service gives none.
 */
export function createDataClient(
  fallbackMessage: string,
  report: (error: unknown) => void = reportApiError,
  words?: FailureWords,
) {
  const request = createDataClientWithResponse(fallbackMessage, report, words);
  return async (target: RequestTarget, init?: RequestInit): Promise<unknown> => (await request(target, init)).data;
}

/** The same, with all that comes beside the data: `meta`, as the next page of a list, and the answer with its headers. */
export const createDataClientWithResponse = (
  fallbackMessage: string,
  report: (error: unknown) => void = reportApiError,
  words?: FailureWords,
) =>
  createClient(report, words, async (response) => {
    const body = await readJson(response);
    if (!response.ok || !isRecord(body) || body.ok !== true) throwApiError(response, body, fallbackMessage);
    return { data: body.data, meta: body.meta, body, response };
  });

/** The same for a file, with the answer whose headers tell its name. */
export const createFileClient = (
  fallbackMessage: string,
  report: (error: unknown) => void = reportApiError,
  words?: FailureWords,
) =>
  createClient(report, words, async (response) => {
    if (!response.ok) throwApiError(response, await readJson(response), fallbackMessage);
    return { file: await response.blob(), response };
  });

/** For answers of another kind, which `read` takes or refuses. The others here are made of it. */
export function createClient<Answer>(
  report: (error: unknown) => void,
  words: FailureWords | undefined,
  read: (response: Response) => Promise<Answer>,
) {
  return async (target: RequestTarget, init: RequestInit = {}): Promise<Answer> => {
    try {
      const headers = new Headers({ Accept: 'application/json' });
      // Files and forms bring a type of their own.
      if (typeof init.body === 'string') headers.set('Content-Type', 'application/json');
      for (const [name, value] of new Headers(init.headers)) headers.set(name, value);
      return await read(await apiFetch(target, { credentials: 'include', cache: 'no-store', ...init, headers }));
    } catch (error) {
      if (isAbortError(error)) throw error;
      const failure = words ? inWords(error, words) : error;
      if (!(init.signal && silent.has(init.signal))) report(failure);
      throw failure;
    }
  };
}

function inWords(error: unknown, { name, unreachable, wordsFor }: FailureWords): unknown {
  if (error instanceof KelvoApiError) {
    const { message, code, requestId, details, status } = error;
    return new KelvoApiError({ message: wordsFor?.(error) ?? message, code, requestId, details }, status, name);
  }
  return unreachable ? new KelvoApiError({ message: unreachable }, null, name) : error;
}
