// Fills an empty database with a school that one can believe in, and says how to sign in.
import { fileURLToPath } from 'node:url';

process.chdir(fileURLToPath(new URL('..', import.meta.url)));
const { installIfMissing } = await import('./install.mjs');
await installIfMissing();
const { runnerImport } = await import('vite');
const { module } = await runnerImport('./src/start/service/sample.ts', { configFile: false, logLevel: 'error' });
const { fillEmptyDatabase, SAMPLE_SIGN_INS, settingsOfStart, startFailure } = module;

const settings = settingsOfStart();
function refuse(reason) {
  console.error(reason);
  process.exit(1);
}

const filled = await fillEmptyDatabase(settings).catch((error) => refuse(startFailure(error, settings) ?? error));
if (!filled) refuse('数据库里已有数据，没有写入示例。要试用示例，请用环境变量 DATA_DIR 指定一个新目录。');
console.log('示例学校已建好。启动服务（npm start）后，用下面的手机号获取验证码登录：');
for (const { phone, displayName, note } of Object.values(SAMPLE_SIGN_INS))
  console.log(`  ${phone}  ${displayName}（${note}）`);
if (!settings.sms) console.log(`验证码显示在 ${settings.ownAddress}/dev/outbox`);
