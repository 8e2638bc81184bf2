// The workbench for developers: a change in the browser's code shows at once, one in the service restarts it.
import { spawn } from 'node:child_process';
import { fileURLToPath } from 'node:url';

process.chdir(fileURLToPath(new URL('..', import.meta.url)));
const { installIfMissing } = await import('./install.mjs');
await installIfMissing();
const { build, createServer } = await import('vite');

const port = Number(process.env.PORT ?? 4173);
const servicePort = port + 1;
process.env.SERVICE = `http://127.0.0.1:${servicePort}`; // where vite.config.ts sends the requests

let service;
async function restartService() {
  if (service) {
    const ended = new Promise((resolve) => service.once('exit', resolve));
    service.kill('SIGTERM');
    await ended;
  }
  service = spawn(process.execPath, ['dist/service/main.js'], {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, PORT: String(servicePort) },
  });
}

let restarted = Promise.resolve();
const watcher = await build({ configFile: 'vite.service.config.ts', logLevel: 'warn', build: { watch: {} } });
watcher.on('event', (event) => {
  if (event.code === 'END') restarted = restarted.then(restartService);
});

const server = await createServer({ server: { port, strictPort: true, host: process.env.HOST ?? '127.0.0.1' } });
await server.listen();
console.log(`工作台（开发）  http://127.0.0.1:${port}/workbench/`);
console.log(`验证码          http://127.0.0.1:${servicePort}/dev/outbox`);

for (const signal of ['SIGINT', 'SIGTERM']) {
  process.on(signal, async () => {
    service?.kill('SIGTERM');
    await Promise.all([watcher.close(), server.close()]);
    process.exit(0);
  });
}
