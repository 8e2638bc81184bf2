/*
 * Checks how loadExperienceOverview treats partial and total failure, by replacing the global
 * fetch with answers chosen by path. The real clients run in between, so the envelope and its
 * error handling are exercised too.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { KelvoApiError } from '#core/request/errors.ts';
import { loadExperienceOverview } from './experience-overview.ts';

// Takes the stub away after each test, so that no answer leaks into the next.
afterEach(() => vi.unstubAllGlobals());

const answer = (status: number, body: object) => new Response(JSON.stringify(body), { status });
const refusal = (status: number, message: string) => answer(status, { ok: false, error: { code: 'X', message } });

/**
 * fetch accepts a string, a URL or a Request; all three are brought down to a string, so a test
 * can match on the path alone.
 */
function serve(answerOf: (path: string) => Response) {
  vi.stubGlobal('fetch', async (input: string | URL | Request) =>
    answerOf(String(input instanceof Request ? input.url : input)),
  );
}

test('one source that answers is enough; each other one tells by itself what is wrong', async () => {
  // The refusals carry the requested path as their message, so the assertions below can tell which
  // request an error came from.
  serve((path) =>
    path.includes('/traffic/') ? answer(200, { ok: true, data: { date: 'today' } }) : refusal(500, path),
  );
  const { traffic, errors, funnels } = await loadExperienceOverview(new AbortController().signal);
  expect(traffic).toEqual({ data: { date: 'today' } });
  expect(errors.error).toContain('/errors?days=7');
  expect(funnels.error).toContain('/funnels');
});

test('when none answers, the first one says why', async () => {
  // Traffic gets a status of its own, 403 against 500, which shows whose error is passed on.
  serve((path) => refusal(path.includes('/traffic/') ? 403 : 500, 'no'));
  const failure = await loadExperienceOverview(new AbortController().signal).catch((error: unknown) => error);
  expect(failure).toBeInstanceOf(KelvoApiError);
  expect(failure).toMatchObject({ status: 403 });
});
