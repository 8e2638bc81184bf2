import { parentPort, workerData } from 'node:worker_threads';
import { readWorkbook, writeWorkbook } from '../../model/import/spreadsheets.mjs';

const { task, argument } = workerData;
parentPort?.postMessage(task === 'readWorkbook' ? readWorkbook(argument) : writeWorkbook(argument));
