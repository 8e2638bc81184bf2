import { execFile } from 'node:child_process';
import { fewAtOnce } from '#core/few-at-once.ts';
import { fail } from '#service/fail.ts';

const LONGEST_MS = 30_000;
const MOST_OUTPUT_BYTES = 32 * 1024 * 1024;
const takeTurns = fewAtOnce(2);

/** What a program of this machine makes of `input`. It runs without a shell and for a limited time. */
export async function runProgram(program: string, args: string[], input: Uint8Array): Promise<string> {
  try {
    return await takeTurns(() => run(program, args, input));
  } catch (error) {
    if ((error as { code?: string }).code === 'ENOENT') {
      return fail(422, 'RECOGNITION_UNAVAILABLE', '这台服务器无法识别这种文件，请复制表格内容，改用“文本导入”');
    }
    throw error;
  }
}

function run(program: string, args: string[], input: Uint8Array) {
  return new Promise<string>((resolve, reject) => {
    const options = {
      timeout: LONGEST_MS,
      maxBuffer: MOST_OUTPUT_BYTES,
      env: { PATH: process.env.PATH, OMP_THREAD_LIMIT: '1' },
    };
    const child = execFile(program, args, options, (error, output) => (error ? reject(error) : resolve(output)));
    child.stdin?.on('error', () => {}); // it ended without reading everything, and says why itself
    child.stdin?.end(input);
  });
}
