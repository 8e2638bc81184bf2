import { fail } from '#service/fail.ts';
import { TooMuchWork, threadProgram } from '#service/thread.ts';

type Spreadsheets = typeof import('../../model/import/spreadsheets.mjs');

const LONGEST_MS = 30_000;
const run = threadProgram('src/roster/service/student-import/spreadsheet-thread.mjs', LONGEST_MS);

/** A large spreadsheet takes seconds. */
export async function inSpreadsheetThread<Task extends 'readWorkbook' | 'writeWorkbook'>(
  task: Task,
  argument: Parameters<Spreadsheets[Task]>[0],
): Promise<ReturnType<Spreadsheets[Task]>> {
  try {
    return (await run({ task, argument })) as ReturnType<Spreadsheets[Task]>;
  } catch (error) {
    const isTooLarge = (error as NodeJS.ErrnoException).code === 'ERR_BUFFER_TOO_LARGE';
    if (isTooLarge || error instanceof TooMuchWork)
      return fail(422, 'TOO_LARGE', '文件内容过多，请只保留学生名单后重试');
    throw error;
  }
}
