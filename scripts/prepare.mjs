// Installing and building take long, and two commands may want them at once.
import { mkdirSync } from 'node:fs';
import { setTimeout as pause } from 'node:timers/promises';
import { lockFolder } from '../src/service/database/folder-lock.mjs';

/** Runs one step while no other command prepares; a person at a terminal sees meanwhile what takes so long. */
export async function prepare(what, step) {
  const { isTTY } = process.stderr;
  if (isTTY) process.stderr.write(`${what}……`);
  mkdirSync('dist', { recursive: true });
  let unlock = await lockFolder('dist');
  while (!unlock) {
    await pause(200);
    unlock = await lockFolder('dist');
  }
  try {
    await step();
  } finally {
    unlock();
    if (isTTY) process.stderr.write('\r\x1b[K');
  }
}
