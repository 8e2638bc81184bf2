/*
 * Checks when an answer delivered with the page stands in for a request. Before each test three
 * answers are read from a stubbed page element, so one that a test uses up or forgets is there
 * again for the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { firstAnswer, readFirstAnswers } from './first-answers.ts';

const TASKS = '/api/tasks';
const answers = [
  { path: '/api/me', status: 401, body: 'who?' },
  { path: TASKS, accountId: 'own', roleId: '', status: 200, etag: '"7"', body: 'own tasks' },
  { path: '/api/classes', accountId: 'own', roleId: 'head', status: 200, body: 'classes' },
];

beforeEach(() => {
  // Must precede `readFirstAnswers`, whose five-second timer would otherwise run on the real
  // clock.
  vi.useFakeTimers();
  const remove = vi.fn();
  vi.stubGlobal('document', { getElementById: () => ({ textContent: JSON.stringify(answers), remove }) });
  readFirstAnswers();
  expect(remove).toHaveBeenCalled();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const context = (account: string, role?: string) => ({
  'X-Kelvo-Account-Context': account,
  ...(role !== undefined && { 'X-Kelvo-Role-Context': role }),
});

// The path must match to the letter, so a query string misses. An answer without an account
// ignores the headers; for the others a missing role header equals the empty role.
test.each([
  ['/api/me', undefined, 'who?'],
  ['/api/me?more', undefined, undefined],
  [TASKS, context('own'), 'own tasks'],
  [TASKS, context('own', ''), 'own tasks'],
  [TASKS, context('own', 'head'), undefined],
  [TASKS, context('school'), undefined],
  [TASKS, undefined, undefined],
  ['/api/classes', context('own', 'head'), 'classes'],
])('%s with %j is answered by %s', async (path, headers, body) => {
  expect(await firstAnswer(path, { headers })?.text()).toBe(body);
});

test('an answer says which version a change of it has to name', () => {
  expect(firstAnswer(TASKS, { headers: context('own') })?.headers.get('ETag')).toBe('"7"');
  expect(firstAnswer('/api/me')?.headers.get('ETag')).toBeNull();
});

// The PUT clears the answers even though it asks for another path, while the telemetry POST leaves
// them, as it changes nothing that was read.
test.each([
  ['it has served', () => firstAnswer('/api/me'), false],
  ['something was written', () => firstAnswer(TASKS, { method: 'PUT' }), false],
  ['five seconds have passed', () => vi.advanceTimersByTime(5_000), false],
  ['a page view was counted', () => firstAnswer('/api/kelvo/v1/telemetry/page-views', { method: 'POST' }), true],
])('once %s', (_name, happens, serves) => {
  happens();
  expect(firstAnswer('/api/me') !== undefined).toBe(serves);
});
