import { randomBytes } from 'node:crypto';
import { existsSync } from 'node:fs';
import { chmod, mkdir, open, rename, rm, statfs } from 'node:fs/promises';
import { join } from 'node:path';
import { DISK_FULL, fail } from './fail.ts';
import { logError } from './log.ts';

/**
 * Makes the folder for database and files, closed to other users of the machine. Failures show when the folder is first
 * used.
 */
export async function makeDataFolder(dataDir: string) {
  await mkdir(dataDir, { recursive: true }).catch(() => {});
  await chmod(dataDir, 0o700).catch(() => {});
}

const MIB = 1024 * 1024;
const RESERVE_MIB = 64;
const LEAST_MIB = 32;
const LOOK_MS = 1000;

let isFull = false;

const refuseFullDisk = () => fail(...DISK_FULL);

/** For writes: they are refused while the disk is full, so that everybody can go on reading. */
export function demandDiskRoom() {
  if (isFull) refuseFullDisk();
}

/** For a file that is about to come into `folder`. */
export async function demandRoomFor(bytes: number, folder: string) {
  if (bytes > ((await freeMib(folder)) - LEAST_MIB) * MIB) refuseFullDisk();
}

async function freeMib(folder: string) {
  const { bavail, bsize } = await statfs(folder);
  return (bavail * bsize) / MIB;
}

/**
 * Keeps a file in the data folder that is given up when the disk is full: without any room the embedded database can
 * neither start nor go on answering.
 */
export async function keepDiskReserve(dataDir: string) {
  const reserve = join(dataDir, 'reserve');
  /** Answers whether there is room to make it anew. */
  async function look() {
    const free = await freeMib(dataDir);
    if (free < LEAST_MIB) await rm(reserve, { force: true });
    const wasFull = isFull;
    const isThere = existsSync(reserve);
    isFull = !isThere && free < RESERVE_MIB + 2 * LEAST_MIB;
    if (isFull && !wasFull) console.error(`磁盘已满：${dataDir} 暂时只能读取，清理磁盘后会自动恢复保存。`);
    return !isThere && !isFull;
  }
  await look().catch(() => {}); // the database will say what is wrong with the folder
  let isLooking = false;
  const timer = setInterval(async () => {
    if (isLooking) return;
    isLooking = true;
    try {
      if (await look()) await fill(reserve);
    } catch (error) {
      clearInterval(timer);
      logError(error);
    }
    isLooking = false;
  }, LOOK_MS).unref();
}

async function fill(reserve: string) {
  const unfinished = `${reserve}.new`;
  const file = await open(unfinished, 'w');
  try {
    const incompressible = randomBytes(MIB);
    for (let written = 0; written < RESERVE_MIB; written++) await file.write(incompressible);
  } finally {
    await file.close();
  }
  await rename(unfinished, reserve);
}
