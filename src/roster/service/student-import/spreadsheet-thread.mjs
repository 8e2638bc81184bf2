import { parentPort, workerData } from 'node:worker_threads';
import { readWorkbook, writeWorkbook } from '../../model/import/spreadsheets.mjs';
import { unpack } from './unpack.mjs';

const { task, argument } = workerData;

/** An archive begins with PK: a small one may hold any amount. @param {Uint8Array | string} content */
const readSafely = (content) =>
  readWorkbook(typeof content !== 'string' && content[0] === 0x50 && content[1] === 0x4b ? unpack(content) : content);

parentPort?.postMessage(task === 'readWorkbook' ? readSafely(argument) : writeWorkbook(argument));
