// Installs the packages that the lock file names and that are not there yet.
import { execFile } from 'node:child_process';
import { existsSync, readFileSync, renameSync } from 'node:fs';
import { promisify } from 'node:util';
import { prepare } from './prepare.mjs';

const INSTALLED = 'node_modules/.package-lock.json';
const SET_ASIDE = 'node_modules/.package-lock.before.json';
// Without a network the pauses between npm's own tries would add up to minutes.
const OPTIONS = [
  '--no-audit',
  '--no-fund',
  '--loglevel=error',
  '--fetch-retry-mintimeout=1000',
  '--fetch-retry-factor=2',
];
const SIGNALS = ['SIGINT', 'SIGTERM', 'SIGHUP'];

function packagesIn(lockFile) {
  try {
    return JSON.parse(readFileSync(lockFile, 'utf8')).packages;
  } catch {
    return {};
  }
}

/** False for packages in a folder that was copied from another kind of machine. */
const fitsHere = ({ os, cpu }) => (!os || os.includes(process.platform)) && (!cpu || cpu.includes(process.arch));

function isComplete() {
  const installed = packagesIn(INSTALLED);
  const wanted = Object.entries(packagesIn('package-lock.json')).filter(([path]) => path !== '');
  // Optional ones belong to other kinds of machines.
  return (
    Object.values(installed).every(fitsHere) &&
    wanted.every(([path, { version, optional }]) => optional || installed[path]?.version === version)
  );
}

async function install() {
  // npm writes this list last and then trusts it. What an interrupted installation leaves is replaced as a whole.
  const isWhole = existsSync(INSTALLED);
  if (isWhole) renameSync(INSTALLED, SET_ASIDE);
  const command = isWhole ? ['install', '--no-save'] : ['ci'];
  const running = promisify(execFile)('npm', [...command, ...OPTIONS], { shell: process.platform === 'win32' });
  // Asked to end, npm would go on for half a minute, and be in the way of the next start.
  const stop = () => {
    running.child.kill('SIGKILL');
    process.exit(130);
  };
  for (const signal of SIGNALS) process.once(signal, stop);
  try {
    await running;
  } catch (error) {
    if (isWhole) renameSync(SET_ASIDE, INSTALLED); // npm has put the packages back, too
    throw error;
  } finally {
    for (const signal of SIGNALS) process.off(signal, stop);
  }
}

export async function installIfMissing() {
  if (isComplete()) return;
  try {
    await prepare('正在安装依赖，第一次需要一两分钟', () => isComplete() || install());
  } catch ({ message, stderr = '' }) {
    const reason = /code (\w+)/.exec(stderr)?.[1] ?? message;
    const log = /in: (.+)/.exec(stderr)?.[1];
    console.error(`依赖安装失败（${reason}）：请检查网络、磁盘空间和文件夹权限后重试。${log ? `详情见 ${log}` : ''}`);
    process.exit(1);
  }
}
