// The workbench for developers: a change in the browser's code shows at once, one in the service restarts it.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';

process.chdir(fileURLToPath(new URL('..', import.meta.url)));
if (process.env.npm_lifecycle_event) await import('./end-with-parent.mjs');
const { installIfMissing } = await import('./install.mjs');
await installIfMissing();
const { build, createServer } = await import('vite');

const port = Number(process.env.PORT || 4173);
const host = process.env.HOST || '127.0.0.1';
const address = `http://127.0.0.1:${port}`;
/**
 * With the default port the browser talks to 4173 and the service listens on 4174.
 */
const servicePort = port + 1;
process.env.SERVICE = `http://127.0.0.1:${servicePort}`; // where vite.config.ts sends the requests

let service;
/**
 * A child ended by a signal keeps null as its exit code, so both fields have to be null for it to
 * be running.
 */
const isRunning = () => service && service.exitCode === null && service.signalCode === null;
async function stopService() {
  if (!isRunning()) return;
  service.kill();
  await once(service, 'exit');
}
async function restartService() {
  await stopService();
  // The environment may replace SITE_URL, but not HOST and PORT: these come after it, since the
  // requests are sent to exactly that address.
  const env = { SITE_URL: address, ...process.env, HOST: '127.0.0.1', PORT: String(servicePort) };
  const program = ['--import', './scripts/end-with-parent.mjs', 'dist/dev/main.js'];
  service = spawn(process.execPath, program, { stdio: ['ignore', 'pipe', 'inherit'], env });
  // An exit ends the wait as well; otherwise a service that fails at its start would hold up every
  // later restart.
  await Promise.race([once(service.stdout, 'data'), once(service, 'exit')]);
}

/**
 * The tail of a queue of restarts; requests wait for it.
 */
let restarted = Promise.resolve();
let isBuilt;
const firstBuild = new Promise((resolve) => {
  isBuilt = resolve;
});

const developersOnly = {
  name: 'developers-only',
  // Middleware added here runs before Vite's own, so the timer's pages go to a second Vite server,
  // which shares this one's HTTP server for its hot updates.
  async configureServer({ middlewares, httpServer }) {
    const timer = await createServer({
      configFile: 'hush-grove/vite.config.ts',
      base: '/hush-grove/',
      cacheDir: 'node_modules/.vite/hush-grove',
      server: { middlewareMode: true, hmr: { server: httpServer } },
    });
    middlewares.use(async (request, response, next) => {
      const { pathname, search } = new URL(request.url, address);
      if (pathname.startsWith('/hush-grove/')) return timer.middlewares(request, response, next);
      if (pathname === '/workbench/kit') request.url = `/workbench/src/core/kit/gallery.html${search}`;
      // Whatever is not a page of the workbench waits until the service is built and started.
      // `restarted` is read only after the first build, when it already stands for that start.
      if (!pathname.startsWith('/workbench/')) {
        await firstBuild;
        await restarted;
      }
      next();
    });
  },
};
const server = await createServer({
  server: { port, host, strictPort: true, watch: { ignored: '**/dist/**' } }, // a build beside it reloads no page
  plugins: [developersOnly],
});
await server.listen().catch(({ message }) => {
  console.error(`无法在 ${host}:${port} 上启动（${message}）：可用环境变量 PORT 换一个端口。`);
  process.exit(1);
});

const watcher = await build({
  configFile: 'vite.service.config.ts',
  logLevel: 'warn',
  build: { watch: {}, outDir: 'dist/dev' },
});
watcher.on('event', ({ code }) => {
  // Chained rather than called at once: two quick changes would otherwise start two services on
  // the same port.
  if (code === 'BUNDLE_END') restarted = restarted.then(restartService);
  // Comes after BUNDLE_END, so the restart is already queued when waiting requests go on. Later
  // calls change nothing, as a promise resolves once.
  if (code === 'END') isBuilt(); // also when it failed: the page can say so
});

console.log(`工作台（开发）：${address}/workbench/`);
console.log(`全部组件：${address}/workbench/kit`);
if (!process.env.SMS_URL) console.log(`登录验证码在：${address}/dev/outbox`);

for (const signal of ['SIGINT', 'SIGTERM']) {
  process.once(signal, async () => {
    await Promise.all([stopService(), watcher.close(), server.close()]);
    process.exit(0);
  });
}
