// Stands in for the platforms outside, to try messages and sign-ins with: `node scripts/platforms.mjs`. The service has
// to be started with PLATFORMS_URL=http://127.0.0.1:4199 and the settings of the platform that is tried.
import { runnerImport } from 'vite';

const port = Number(process.env.PORT || 4199);
const options = { configFile: false, logLevel: 'error' };
const { module } = await runnerImport('./src/service/platforms/stand-in/all.ts', options);
const { address } = await module.serveAllPlatforms(port);
console.log(`PLATFORMS_URL=${address}`);
