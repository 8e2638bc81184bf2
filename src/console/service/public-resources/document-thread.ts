/*
 * Runs the check for hidden contents and the reading of spreadsheets in a worker thread, and turns
 * every failure there into a refusal with status 422. A document that was read but carries a
 * hidden load is refused with 415 instead.
 */
import { fail } from '#service/fail.ts';
import { TooMuchWork, threadProgram } from '#service/thread.ts';
import type { DutySheet } from '../../model/duty-sheet.ts';

const LONGEST_MS = 20_000;
const run = threadProgram<{ task: string; path: string }, unknown>(
  'src/console/service/public-resources/document-thread.mjs',
  LONGEST_MS,
);

async function inThread(task: 'readSheets' | 'findHiddenLoad', path: string) {
  try {
    // The await keeps a rejection inside this try; a bare return of the promise would pass the
    // catch by.
    return await run({ task, path });
  } catch (error) {
    const isTooLarge = (error as NodeJS.ErrnoException).code === 'ERR_BUFFER_TOO_LARGE';
    if (isTooLarge || error instanceof TooMuchWork)
      return fail(422, 'TOO_LARGE', '文件内容过多，无法检查，请精简后重试');
    return fail(422, 'UNREADABLE_FILE', '文件已损坏或无法读取，请重新导出后再上传');
  }
}

const REFUSALS = {
  OBJECTS: '文件内嵌有其他文件或对象，不能上传。请删除后重试。',
  PASSWORD: '文件设有密码或加密限制，不能上传。请取消后重试。',
  PROGRAMS: '文件含有脚本或自动执行的内容，不能上传。请另存为普通文档后重试。',
};

/** Refuses a document that brings along more than what one sees of it. */
export async function demandPlainDocument(path: string) {
  const load = (await inThread('findHiddenLoad', path)) as keyof typeof REFUSALS | null;
  // null means that nothing was found, and the document passes.
  if (load) fail(415, 'UNSUPPORTED_CONTENT', REFUSALS[load]);
}

export const readSheets = async (path: string) => (await inThread('readSheets', path)) as DutySheet[];
