import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';
import type { Api } from '#service/endpoint.ts';
import { account, ofStudent } from '#service/endpoint-options.ts';
import { limitAndOffset } from '#service/paging.ts';
import type { AccountContext } from '#service/request-context.ts';
import { snakeCase } from '#service/snake-case.ts';
import { newExam } from '../contract/exams.ts';
import { newScoreImport, stagedScoreRows } from '../contract/score-import.ts';
import { scoreEntry, scoreRevision } from '../contract/scores.ts';
import { archiveExam, createExam, setPublication } from './exam-changes.ts';
import { gradesContext, listExams, listItems, listWaitingExams, reachExam } from './exams.ts';
import { accessStatus, askForAccess, confirmAccess, demandAccess } from './grade-access.ts';
import { enterScore, reviseScore } from './score-changes.ts';
import { commitImport, createImport, listRowResults, precheckImport, stageRows } from './score-import/score-imports.ts';
import { listRevisions, listScores, scoreDetail, studentHistory } from './scores.ts';

const GRADES = '/api/kelvo/v1/grades';
const EXAM = `${GRADES}/exams/:examId`;

const ofExam = { ...account, params: z.object({ examId: z.uuid() }) };

/** Each function judges itself what the user may see: it depends on the subject, too. */
export function examEndpoints(api: Api) {
  api.get(`${GRADES}/context`, account, async ({ db, ctx }) => (await gradesContext(db, ctx)).map(snakeCase));

  api.get(`${GRADES}/exams`, account, async ({ db, ctx }) => (await listExams(db, ctx)).map(snakeCase));
  api.get(`${GRADES}/exams/waiting`, account, async ({ db, ctx }) => {
    const { exams, ...more } = await listWaitingExams(db, ctx);
    return { exams: exams.map(snakeCase), ...more };
  });
  api.post(`${GRADES}/exams`, { ...account, body: newExam }, ({ db, ctx, body }) => createExam(db, ctx, body));
  const archiving = z.object({ reason: trimmedText(500, 0) });
  api.delete(EXAM, { ...ofExam, body: archiving }, ({ db, ctx, params, body }) =>
    archiveExam(db, ctx, params.examId, body.reason),
  );
  api.post(`${EXAM}/publish`, ofExam, ({ db, ctx, params }) => setPublication(db, ctx, params.examId, 'PUBLISHED'));
  api.post(`${EXAM}/withdraw`, ofExam, ({ db, ctx, params }) => setPublication(db, ctx, params.examId, 'READY'));
  api.get(`${EXAM}/items`, ofExam, async ({ db, ctx, params }) => {
    const { id } = await reachExam(db, ctx, params.examId);
    return (await listItems(db, id)).map(snakeCase);
  });

  scoreEndpoints(afterConfirmation(api));
  importEndpoints(afterConfirmation(api));
  accessEndpoints(api);
}

/** Declares what waits, where the setting asks for it, until the teacher has confirmed on a second device. */
function afterConfirmation(api: Api): Api {
  const guarded =
    (declare: Api['get']): Api['get'] =>
    (path, options, answer) =>
      declare(path, options, async (call) => {
        await demandAccess(call.db, call.ctx as AccountContext, call.request);
        return answer(call);
      });
  const { get, post, put, patch } = api;
  return {
    get: guarded(get),
    post: guarded(post),
    put: guarded(put),
    patch: guarded(patch),
    delete: guarded(api.delete),
  };
}

function scoreEndpoints(api: Api) {
  api.get(`${EXAM}/scores`, { ...ofExam, query: limitAndOffset(500) }, async ({ db, ctx, params, query }) =>
    listScores(db, await reachExam(db, ctx, params.examId), query),
  );
  api.post(`${EXAM}/scores`, { ...ofExam, body: scoreEntry }, ({ db, ctx, params, body }) =>
    enterScore(db, ctx, params.examId, body),
  );

  const score = `${GRADES}/scores/:scoreId`;
  const ofScore = { ...account, params: z.object({ scoreId: z.uuid() }) };
  api.get(score, ofScore, ({ db, ctx, params }) => scoreDetail(db, ctx, params.scoreId));
  api.patch(score, { ...ofScore, body: scoreRevision }, ({ db, ctx, params, body }) =>
    reviseScore(db, ctx, params.scoreId, body),
  );
  api.get(`${score}/revisions`, ofScore, async ({ db, ctx, params }) =>
    (await listRevisions(db, ctx, params.scoreId)).map(snakeCase),
  );

  api.get(
    `${GRADES}/students/:studentId/history`,
    { ...ofStudent, query: limitAndOffset(100) },
    async ({ db, ctx, params, query: { limit, offset } }) => {
      const rows = await studentHistory(db, ctx, params.studentId);
      return rows.slice(offset, offset + limit).map(snakeCase);
    },
  );
}

function importEndpoints(api: Api) {
  api.post(`${EXAM}/imports`, { ...ofExam, body: newScoreImport }, ({ db, ctx, params, body }) =>
    createImport(db, ctx, params.examId, body),
  );

  const batch = `${GRADES}/imports/:importId`;
  const ofBatch = { ...account, params: z.object({ importId: z.uuid() }) };
  api.put(`${batch}/rows`, { ...ofBatch, body: stagedScoreRows }, ({ db, ctx, params, body }) =>
    stageRows(db, ctx, params.importId, body.rows),
  );
  api.get(`${batch}/rows`, ofBatch, async ({ db, ctx, params }) =>
    (await listRowResults(db, ctx, params.importId)).map(snakeCase),
  );
  api.post(`${batch}/precheck`, ofBatch, ({ db, ctx, params }) => precheckImport(db, ctx, params.importId));
  api.post(`${batch}/commit`, ofBatch, ({ db, ctx, params }) => commitImport(db, ctx, params.importId));
}

function accessEndpoints(api: Api) {
  api.post(`${GRADES}/access/unlock`, { ...account, showsSecret: true }, ({ db, ctx }) => askForAccess(db, ctx));
  // The second device knows neither account nor role: the token says whose confirmation it waits for.
  const ofToken = { access: 'session', params: z.object({ token: z.string() }) } as const;
  api.get(`${GRADES}/access/:token/status`, ofToken, ({ db, ctx, params }) => accessStatus(db, ctx, params.token));
  api.post(`${GRADES}/access/:token/confirm`, ofToken, ({ db, ctx, params, request }) =>
    confirmAccess(db, ctx, params.token, request),
  );
}
