import { expect, test } from 'vitest';
import { runTestService } from '#service/testing.ts';
import { watchStatements } from '#service/watch-statements.ts';
import { buildOperator } from './testing.ts';

const service = runTestService();
const statements = watchStatements();

test.each([
  ['feature-usage?days=7', 'feature-usage?days=30'],
  ['behavior/paths?days=7', 'behavior/paths?days=30'],
  ['errors?days=7', 'errors?days=30'],
  ['performance/overview?date=2026-12-01', 'performance/overview?date=2026-12-02'],
])('ten open consoles cost the database what one does: %s', async (address, alike) => {
  const cookies: string[] = [];
  while (cookies.length < 10) cookies.push((await buildOperator(service.db, 'viewer')).cookie);
  const ask = async (path: string, by = cookies) => {
    statements.length = 0;
    const asked = by.map((cookie) => fetch(`${service.origin}/api/kelvo/v1/platform/${path}`, { headers: { cookie } }));
    for (const { status } of await Promise.all(asked)) expect(status).toBe(200);
    return statements.filter(({ text }) => !text.startsWith('set ')).length; // new connections are set up
  };
  const toKnowThem = await ask('revenue'); // which reads nothing else
  const one = (await ask(alike, cookies.slice(0, 1))) - toKnowThem / cookies.length;
  expect(one).toBeGreaterThan(0);
  expect(await ask(address)).toBeLessThanOrEqual(toKnowThem + one);
  expect(await ask(address)).toBe(toKnowThem);
});
