import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { Refusal } from '#service/fail.ts';
import { PROJECT_FOLDER } from '#service/settings.ts';

type Spreadsheets = typeof import('../../model/import/spreadsheets.mjs');

const PROGRAM = join(PROJECT_FOLDER, 'src/roster/service/student-import/spreadsheet-thread.mjs');
const LONGEST_MS = 30_000;
const MOST_MEMORY_MB = 1_000;

/** A large spreadsheet takes seconds, and one made to do harm takes all memory: neither may hold up the service. */
export function inSpreadsheetThread<Task extends 'readWorkbook' | 'writeWorkbook'>(
  task: Task,
  argument: Parameters<Spreadsheets[Task]>[0],
): Promise<ReturnType<Spreadsheets[Task]>> {
  return new Promise((resolve, reject) => {
    const thread = new Worker(PROGRAM, {
      workerData: { task, argument },
      resourceLimits: { maxOldGenerationSizeMb: MOST_MEMORY_MB },
    });
    const timer = setTimeout(() => thread.terminate(), LONGEST_MS);
    thread.once('message', resolve);
    const tooLarge = new Refusal(422, 'TOO_LARGE', '文件内容过多，请只保留学生名单后重试。');
    thread.once('error', (error: Error & { code?: string }) =>
      reject(error.code === 'ERR_WORKER_OUT_OF_MEMORY' ? tooLarge : error),
    );
    thread.once('exit', () => {
      clearTimeout(timer);
      reject(tooLarge); // without effect after an answer
    });
  });
}
