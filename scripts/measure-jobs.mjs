// Runs everything that the service does by itself on the database of DATA_DIR, and says how long a teacher waits
// meanwhile:  DATA_DIR=… node scripts/measure-jobs.mjs
import { setTimeout as pause } from 'node:timers/promises';
import { runnerImport } from 'vite';

const MOST_MS = 150;
const EVERY_MS = 10;
const QUIET_MS = 200;

const { module } = await runnerImport('./src/start/service/large-school.ts', { configFile: false, logLevel: 'error' });
const { db, jobs, origin, stop } = await module.openService(module.readSettings());

/** The longest wait of a teacher who asks again and again while the work is done. */
async function waitDuring(work) {
  let isOver = false;
  let longest = 0;
  const asked = [];
  const ask = async (from) => {
    await (
      await fetch(`${origin}/api/notifications?limit=100`, { headers: { cookie: 'kelan_session=large-school-1' } })
    ).arrayBuffer();
    longest = Math.max(longest, performance.now() - from);
  };
  const asking = (async () => {
    for (let due = performance.now(); !isOver; due += EVERY_MS) {
      // A busy service can't even take the question: the wait counts from when it was due, not from when it was asked.
      await pause(Math.max(0, due - performance.now()));
      asked.push(ask(due));
    }
  })();
  await pause(QUIET_MS);
  longest = 0;
  const from = performance.now();
  await work();
  const took = performance.now() - from;
  isOver = true;
  await asking;
  await Promise.all(asked);
  return { took, longest };
}

const quiet = await waitDuring(() => pause(1000));
console.log(`\nlongest wait with no job ${quiet.longest.toFixed(0)} ms, at most ${MOST_MS} ms with one`);
for (const { kind, run, everyMinutes, daily } of jobs) {
  if (!everyMinutes && !daily) continue;
  const waits = [];
  for (let turn = 0; turn < 2; turn++) waits.push(await waitDuring(() => run(db, null)));
  const cells = waits.map(
    ({ took, longest }) =>
      `${took.toFixed(0).padStart(7)} ms ${longest.toFixed(0).padStart(6)} ms${longest > MOST_MS ? ' ✗' : '  '}`,
  );
  console.log(kind.padEnd(24), cells.join('   again '));
}
await stop();
