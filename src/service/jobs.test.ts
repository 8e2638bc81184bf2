import { eq, sql } from 'drizzle-orm';
import { expect, test, vi } from 'vitest';
import { type Job, runDueJobs, schedule, startJobs } from './jobs.ts';
import { jobs } from './tables.ts';
import { runTestService } from './testing.ts';

const service = runTestService([]);

const later = () => service.db.execute(sql`update jobs set run_at = now() - interval '1 second'`);

test('work is done once at its time, again after a failure, and kept when it is asked for anew meanwhile', async () => {
  const { db } = service;
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const sent: unknown[] = [];
  const known: Job[] = [
    { kind: 'SEND', run: (_db, payload) => sent.push(payload) },
    {
      kind: 'FAIL_ONCE',
      run: vi
        .fn(() => sent.push('second try'))
        .mockImplementationOnce(() => {
          throw new Error();
        }),
    },
    { kind: 'AGAIN', run: () => schedule(db, { kind: 'SEND', key: 'again', payload: 'asked anew' }) },
  ];
  await schedule(db, { kind: 'SEND', key: 'a', payload: 'old' });
  await schedule(db, { kind: 'SEND', key: 'a', payload: 'new' });
  await schedule(db, { kind: 'SEND', key: 'b', payload: 'tomorrow', runAt: new Date(Date.now() + 86_400_000) });
  await Promise.all([runDueJobs(db, known), runDueJobs(db, known)]);
  expect(sent).toEqual(['new']);

  await schedule(db, { kind: 'FAIL_ONCE', key: 'c' });
  await runDueJobs(db, known);
  await runDueJobs(db, known);
  expect(sent).toEqual(['new']);
  await later();
  await runDueJobs(db, known);
  expect(sent.sort()).toEqual(['new', 'second try', 'tomorrow']);

  await schedule(db, { kind: 'AGAIN', key: 'again' });
  await runDueJobs(db, known);
  expect(sent).toContain('asked anew');
  expect(await db.$count(jobs)).toBe(0);
});

test('work that comes round is due within its time, also when the clock was years ahead', async () => {
  const { db } = service;
  await db.insert(jobs).values({ key: 'ROUND', kind: 'ROUND', runAt: new Date('2099-01-01') });
  const stop = await startJobs(db, [{ kind: 'ROUND', everyMinutes: 60, run: () => {} }]);
  await stop();
  const [{ runAt } = { runAt: new Date(0) }] = await db.select().from(jobs);
  expect((runAt.getTime() - Date.now()) / 60_000).toBeCloseTo(60, 0);
});

test.each([
  ['2026-11-02T08:00:00+08:00', '2026-11-03T03:00:00+08:00'],
  ['2026-11-02T01:30:00+08:00', '2026-11-02T03:00:00+08:00'],
  ['2026-11-02T03:00:00+08:00', '2026-11-03T03:00:00+08:00'],
])('daily work that ran at %s runs next at %s', async (time, next) => {
  const { db } = service;
  vi.useFakeTimers({ now: new Date(time), toFake: ['Date'] });
  try {
    const nightly: Job = { kind: 'NIGHTLY', daily: true, run: vi.fn() };
    await db.insert(jobs).values({ key: 'NIGHTLY', kind: 'NIGHTLY', runAt: new Date(time) });
    await runDueJobs(db, [nightly]);
    expect(nightly.run).toHaveBeenCalledOnce();
    expect(await db.delete(jobs).where(eq(jobs.key, 'NIGHTLY')).returning()).toMatchObject([
      { runAt: new Date(next), tries: 0 },
    ]);
  } finally {
    vi.useRealTimers();
  }
});
