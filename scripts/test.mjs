// Everything that must hold: types, lint, rules and service, sizes, journeys in a real browser.
// `npm test -- rules` or any other name below runs that check alone.
import { spawn } from 'node:child_process';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

process.chdir(fileURLToPath(new URL('..', import.meta.url)));
const { installIfMissing } = await import('./install.mjs');
await installIfMissing();
const { postgresPrograms } = await import('./postgres-programs.mjs');
const bin = (name) => join('node_modules', '.bin', process.platform === 'win32' ? `${name}.cmd` : name);

/** Runs a program with its output shown; resolves to whether it succeeded. */
function run(program, args, env = {}) {
  return new Promise((resolve) => {
    const child = spawn(program, args, {
      stdio: ['ignore', 'inherit', 'inherit'],
      env: { ...process.env, ...env },
      shell: process.platform === 'win32',
    });
    child.on('error', () => resolve(false));
    child.on('exit', (code) => resolve(code === 0));
  });
}

const readJson = async (file) => JSON.parse(await readFile(file, 'utf8').catch(() => 'null'));
const one = (succeeded) => ({ passed: Number(succeeded), failed: Number(!succeeded) });
/** A run that ended badly without naming a failed test (a crash, no test found) counts as one failure. */
const counted = (succeeded, passed = 0, failed = 0) => ({ passed, failed: succeeded ? failed : Math.max(1, failed) });

async function vitest(name, args, env) {
  const file = join(reports, `${name}.json`);
  const succeeded = await run(
    bin('vitest'),
    ['run', '--silent=passed-only', '--reporter=dot', '--reporter=json', `--outputFile.json=${file}`, ...args],
    env,
  );
  const report = await readJson(file);
  return counted(succeeded, report?.numPassedTests, report?.numFailedTests);
}

const CHECKS = {
  types: async () => one(await run(bin('tsc'), ['--noEmit'])),
  lint: async () => one(await run(bin('biome'), ['check', '--error-on-warnings'])),
  rules: () => vitest('rules', []),
  server: async () => {
    if (!postgresPrograms()) return { passed: 0, failed: 0 };
    return vitest('server', ['service'], { TEST_DATABASE: 'server' });
  },
  journeys: async () => {
    const { findOrInstallChromium } = await import('./chromium.mjs');
    const CHROMIUM = findOrInstallChromium();
    if (!CHROMIUM) return one(false);
    const { buildIfChanged } = await import('./build.mjs');
    await buildIfChanged();
    const file = join(reports, 'journeys.json');
    const succeeded = await run(bin('playwright'), ['test', '--reporter=dot,json'], {
      CHROMIUM,
      PLAYWRIGHT_JSON_OUTPUT_NAME: file,
    });
    const { expected, flaky, unexpected } = (await readJson(file))?.stats ?? {};
    return counted(succeeded, (expected ?? 0) + (flaky ?? 0), unexpected);
  },
};

const chosen = process.argv.slice(2);
const unknown = chosen.filter((name) => !Object.hasOwn(CHECKS, name));
if (unknown.length > 0) {
  console.error(`没有名为 ${unknown.join('、')} 的检查，可选：${Object.keys(CHECKS).join('、')}。`);
  process.exit(1);
}
const reports = await mkdtemp(join(tmpdir(), 'kelan-test-'));
const total = { passed: 0, failed: 0 };
for (const [name, check] of Object.entries(CHECKS)) {
  if (chosen.length > 0 && !chosen.includes(name)) continue;
  console.log(`\n${name}`);
  const { passed, failed } = await check();
  total.passed += passed;
  total.failed += failed;
}
await rm(reports, { recursive: true, force: true });
console.log(`\n${total.passed} passed, ${total.failed} failed`);
process.exitCode = total.failed > 0 ? 1 : 0;
