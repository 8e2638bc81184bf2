import { existsSync } from 'node:fs';
import { createServer as createProbe } from 'node:net';
import { join } from 'node:path';
import { users } from '#core/service/tables.ts';
import { keepApiMinutes } from '#service/api-minutes.ts';
import { cleanUp } from '#service/clean-up.ts';
import { keepDiskReserve, makeDataFolder } from '#service/data-folder.ts';
import { openDatabase } from '#service/database/open.ts';
import { demandFilesOf } from '#service/files.ts';
import { startJobs } from '#service/jobs.ts';
import { logError } from '#service/log.ts';
import { connectionsOf } from '#service/outside-settings.ts';
import { keepSecrets } from '#service/sealed.ts';
import { isAnyAddress } from '#service/settings.ts';
import { settingsOfStart, startFailure } from '#service/start-failure.ts';
import { jobs } from './areas.ts';
import { createServer } from './server.ts';

const settings = settingsOfStart();
const { port, host, ownAddress, siteAddress, dataDir, databaseUrl, platformsUrl, sms } = settings;

const LONGEST_STOP_MS = 10_000;

/** Fails before the database is touched when somebody else listens at the port. */
function demandFreePort() {
  return new Promise<void>((resolve, reject) => {
    const probe = createProbe().once('error', reject);
    probe.listen(port, host, () => probe.close(() => resolve()));
  });
}

async function start() {
  await demandFreePort();
  await makeDataFolder(dataDir);
  if (!databaseUrl) await keepDiskReserve(dataDir);
  await keepSecrets(settings); // once the database is up to date, the version before can't open it any more
  const database = await openDatabase(settings);
  const server = await createServer(database.db, settings);
  await demandFilesOf(database.db, server.filesFolder);
  const stopMinutes = keepApiMinutes(database.db, server.measuredAnswers);
  const stopJobs = await startJobs(database.db, [...jobs, cleanUp(server.filesFolder)]);

  let isStopping = false;
  const stop = async () => {
    if (isStopping) return;
    isStopping = true;
    setTimeout(() => process.exit(0), LONGEST_STOP_MS).unref();
    await Promise.all([server.close(), stopJobs()]);
    await stopMinutes();
    await database.close();
    process.exit(0);
  };
  process.once('SIGINT', stop);
  process.once('SIGTERM', stop);

  // Only now, when the signals above are handled: from here on somebody may use the service, and stop it.
  await server.listen({ port, host });
  console.log(`课岚网已启动：${ownAddress}/workbench/`);
  console.log(
    databaseUrl
      ? `数据保存在：环境变量 DATABASE_URL 指定的数据库，以及 ${dataDir}（上传的文件和密钥）。备份时两处都要；使用同一数据库的多个服务应共用这个目录。`
      : `数据保存在：${dataDir}`,
  );
  if (databaseUrl && existsSync(join(dataDir, 'database')) && (await database.db.$count(users)) === 0)
    console.log(
      'DATABASE_URL 指定的数据库还是空的。内置数据库中的数据不会转入；要继续使用原来的数据，请去掉这项设置后重新启动。',
    );
  console.log(connectionsOf(settings));
  if (platformsUrl)
    console.log(`试用：短信、微信等平台都由 ${platformsUrl} 代替。正式使用时，请去掉环境变量 PLATFORMS_URL。`);
  if (!sms) console.log(`登录验证码在：${ownAddress}/dev/outbox`);
  if (isAnyAddress(host) && siteAddress === ownAddress)
    console.log('没有设置环境变量 SITE_URL：邮件中的链接和学校统一登录只在本机可用，请填写大家打开课岚网的地址。');
}

// A rejected promise that nobody handled concerns one request: it must not end the service for everybody.
process.on('unhandledRejection', (error) => logError(error));
start().catch((error) => {
  console.error(startFailure(error, settings) ?? error);
  process.exit(1);
});
