/*
 * Solves one request per message and answers under the same requestId: progress while it works,
 * then the results, or an error when the solver throws.
 */
import { solveCandidates } from '../model/solve-candidates.ts';
import type { SeatingWorkerReply, SeatingWorkerRequest } from './run-candidates.ts';

const reply = (message: SeatingWorkerReply) => postMessage(message);

addEventListener('message', ({ data: { requestId, input, count } }: MessageEvent<SeatingWorkerRequest>) => {
  try {
    const results = solveCandidates(input, count, (completed, total) =>
      reply({ requestId, kind: 'progress', completed, total }),
    );
    reply({ requestId, kind: 'result', results });
  } catch (error) {
    // An Error with an empty message and a thrown value that is no Error both get the general
    // text.
    const message = (error instanceof Error && error.message) || '座位方案生成失败。';
    reply({ requestId, kind: 'error', message });
  }
});
