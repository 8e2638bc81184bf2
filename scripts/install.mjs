// Installs the packages that the lock file names and that are not there yet.
import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';

function packagesIn(lockFile) {
  try {
    return JSON.parse(readFileSync(lockFile, 'utf8')).packages;
  } catch {
    return {};
  }
}

function isComplete() {
  const installed = packagesIn('node_modules/.package-lock.json');
  const wanted = Object.entries(packagesIn('package-lock.json')).filter(([path]) => path !== '');
  // Optional ones belong to other kinds of machines.
  return wanted.every(([path, { version, optional }]) => optional || installed[path]?.version === version);
}

export function installIfMissing() {
  if (isComplete()) return;
  try {
    execFileSync('npm', ['install', '--no-save', '--no-audit', '--no-fund', '--loglevel=error'], {
      stdio: ['ignore', 'ignore', 'pipe'],
      encoding: 'utf8',
      shell: process.platform === 'win32',
    });
  } catch (error) {
    console.error(`依赖安装失败，请检查网络后重试。\n${error.stderr ?? error.message}`);
    process.exit(1);
  }
}
