// One command from a fresh clone to a running workbench.
import './node-version.mjs';
import { fileURLToPath } from 'node:url';

process.chdir(fileURLToPath(new URL('..', import.meta.url)));
const { installIfMissing } = await import('./install.mjs');
installIfMissing();
const { buildIfChanged } = await import('./build.mjs');
await buildIfChanged();
await import('../dist/service/main.js');
