import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { fewAtOnce } from '#core/few-at-once.ts';
import { PROJECT_FOLDER } from './settings.ts';

const MOST_AT_ONCE = 2;
const MOST_MEMORY_MB = 500;

/** What the thread was given takes too long or too much memory. */
export class TooMuchWork extends Error {}

/**
 * A program that reads what strangers made, each time in a thread of its own: a file that takes seconds, or was made to
 * take forever, holds up nobody. `program` is plain JavaScript that answers its `workerData` with one message.
 */
export function threadProgram<Input, Answer>(program: string, longestMs: number) {
  const takeTurns = fewAtOnce(MOST_AT_ONCE);
  const run = (workerData: Input) =>
    new Promise<Answer>((resolve, reject) => {
      const resourceLimits = { maxOldGenerationSizeMb: MOST_MEMORY_MB };
      const thread = new Worker(join(PROJECT_FOLDER, program), { workerData, resourceLimits });
      const timer = setTimeout(() => thread.terminate(), longestMs);
      thread.once('message', resolve);
      thread.once('error', (error: Error & { code?: string }) =>
        reject(error.code === 'ERR_WORKER_OUT_OF_MEMORY' ? new TooMuchWork() : error),
      );
      thread.once('exit', () => {
        clearTimeout(timer);
        reject(new TooMuchWork()); // without effect after an answer
      });
    });
  return (input: Input) => takeTurns(() => run(input));
}
