// One command from a fresh clone to a running workbench.
import { fileURLToPath } from 'node:url';

process.chdir(fileURLToPath(new URL('..', import.meta.url)));
if (process.env.npm_lifecycle_event) await import('./end-with-parent.mjs');
const { installIfMissing } = await import('./install.mjs');
await installIfMissing();
const { buildIfChanged, noteStart } = await import('./build.mjs');
await buildIfChanged();
await noteStart();
await import('../dist/service/main.js');
