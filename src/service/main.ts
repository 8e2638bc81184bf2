import { createServer as createProbe } from 'node:net';
import { jobs } from './areas.ts';
import { cleanUp } from './clean-up.ts';
import { type EngineRefusal, EngineRefused } from './database/engine.ts';
import { DatabaseIsNewer } from './database/migrate.ts';
import { openDatabase } from './database/open.ts';
import { startJobs } from './jobs.ts';
import { logError } from './log.ts';
import { createServer } from './server.ts';
import { readSettings } from './settings.ts';

const settings = readSettings();
const { port, host, ownAddress, dataDir, databaseUrl } = settings;

const ENGINE_REFUSALS: Record<EngineRefusal, string> = {
  IN_USE: `数据目录 ${dataDir} 正被另一个课岚网服务使用：请先停止它，或用环境变量 DATA_DIR 指定别的目录。`,
  OTHER_VERSION: `数据目录 ${dataDir} 由另一版本的数据库写成，当前版本无法打开，数据未作改动。`,
  NOT_WRITABLE: `数据目录 ${dataDir} 无法写入：请检查权限和磁盘空间，或用环境变量 DATA_DIR 指定别的目录。`,
  DIED: '内置数据库没有启动成功，数据未作改动。',
};

const LONGEST_STOP_MS = 10_000;

/** One clear line for what a person can mend; anything else stays an error with its places in the code. */
function startFailure(error: unknown): string | undefined {
  if (error instanceof EngineRefused) return ENGINE_REFUSALS[error.reason];
  if (error instanceof DatabaseIsNewer) return '数据库由更新版本的课岚网写成，请更新程序后再启动。数据未作改动。';
  const { code, syscall, hostname } = error as NodeJS.ErrnoException & { hostname?: string };
  if (code === 'EADDRINUSE') return `端口 ${port} 已被占用：请关闭占用它的程序，或用环境变量 PORT 换一个端口。`;
  if (code === 'ERR_SOCKET_BAD_PORT') return '环境变量 PORT 应为 1 到 65535 之间的数字。';
  if (syscall === 'listen' || hostname === host) return `无法在 ${host}:${port} 上提供服务：请检查 HOST 和 PORT。`;
  if (databaseUrl && code !== undefined)
    return `无法使用 DATABASE_URL 指定的数据库（${code}）：请检查地址、用户和密码。`;
}

/** Fails before the database is touched when somebody else listens at the port. */
function demandFreePort() {
  return new Promise<void>((resolve, reject) => {
    const probe = createProbe().once('error', reject);
    probe.listen(port, host, () => probe.close(() => resolve()));
  });
}

async function start() {
  await demandFreePort();
  const database = await openDatabase(settings);
  const server = await createServer(database.db, settings);
  await server.listen({ port, host });
  const stopJobs = await startJobs(database.db, [...jobs, cleanUp(server.filesFolder)]);

  console.log(`课岚网已启动：${ownAddress}/workbench/`);
  console.log(`数据保存在：${databaseUrl ? '环境变量 DATABASE_URL 指定的数据库' : dataDir}`);
  console.log(`登录验证码在：${ownAddress}/dev/outbox`);

  let isStopping = false;
  const stop = async () => {
    if (isStopping) return;
    isStopping = true;
    setTimeout(() => process.exit(0), LONGEST_STOP_MS).unref();
    await Promise.all([server.close(), stopJobs()]);
    await database.close();
    process.exit(0);
  };
  process.once('SIGINT', stop);
  process.once('SIGTERM', stop);
}

// A promise that nobody waited for is one request's trouble, not everybody's.
process.on('unhandledRejection', (error) => logError(error));
start().catch((error) => {
  console.error(startFailure(error) ?? error);
  process.exit(1);
});
