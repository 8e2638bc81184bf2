// Stands in for the platforms outside, and for a mail server, to try messages and sign-ins with:
// `node scripts/platforms.mjs`. It says where its pages are: they show the settings to start the service with, the
// messages that arrived, and what can be made to go wrong.
import { runnerImport } from 'vite';

const port = Number(process.env.PORT || 4199);
const options = { configFile: false, logLevel: 'error' };
const { module } = await runnerImport('./src/service/platforms/stand-in/all.ts', options);
const { address } = await module.serveAllPlatforms(port);
console.log(`PLATFORMS_URL=${address}`);
console.log(`各平台的页面：${address}/`);
