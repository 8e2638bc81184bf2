import { fork } from 'node:child_process';
import { mkdir } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { join } from 'node:path';

/** Found from source and from the build alike. */
const ENGINE = createRequire(import.meta.url).resolve('#service/database/embedded-engine.mjs');

export async function startEmbeddedEngine(dataDir: string) {
  const folder = join(dataDir, 'database');
  await mkdir(folder, { recursive: true });
  const child = fork(ENGINE, [folder]);
  const port = await new Promise<number>((resolve, reject) => {
    child.once('message', (message) => resolve((message as { port: number }).port));
    child.once('exit', () => reject(new Error('The database engine did not start')));
  });
  return { url: `postgres://postgres@127.0.0.1:${port}/postgres`, stop: () => child.disconnect() };
}
