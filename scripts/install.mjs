// Installs the packages when they are missing or the lock file names others than those installed.
import { execFileSync } from 'node:child_process';
import { copyFileSync, readFileSync } from 'node:fs';

const INSTALLED_FROM = 'node_modules/.installed-from';
const read = (file) => {
  try {
    return readFileSync(file, 'utf8');
  } catch {
    return '';
  }
};

export function installIfMissing() {
  if (read(INSTALLED_FROM) === read('package-lock.json')) return;
  try {
    execFileSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], {
      stdio: ['ignore', 'ignore', 'pipe'],
      encoding: 'utf8',
      shell: process.platform === 'win32',
    });
  } catch (error) {
    console.error(`依赖安装失败，请检查网络后重试。\n${error.stderr ?? error.message}`);
    process.exit(1);
  }
  copyFileSync('package-lock.json', INSTALLED_FROM);
}
