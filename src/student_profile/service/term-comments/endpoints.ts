import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { account, ofClass } from '#service/endpoint-options.ts';
import { demand } from '#service/rights.ts';
import { snakeCase } from '#service/snake-case.ts';
import {
  termCommentCorrection,
  termCommentDraft,
  termCommentPublishing,
  termOfComments,
} from '../../contract/term-comments.ts';
import { correctTermComment, listTermComments, publishTermComment, saveTermComment } from './term-comments.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';
const ofComment = { ...account, params: z.object({ commentId: z.uuid() }) };

export function termCommentEndpoints(api: Api) {
  const comments = `${DAILY_WORK}/classes/:classId/term-comments`;
  api.get(comments, { ...ofClass, query: termOfComments }, async ({ db, ctx, params, query }) => {
    await demand(db, ctx, 'MEMBER_VIEW', params);
    return (await listTermComments(db, params.classId, query)).map(snakeCase);
  });
  api.post(comments, { ...ofClass, body: termCommentDraft }, async ({ db, ctx, params, body }) => {
    await demand(db, ctx, 'GROWTH_MANAGE', params);
    return saveTermComment(db, ctx, params.classId, body);
  });

  const oneComment = `${DAILY_WORK}/term-comments/:commentId`;
  const publishing = { ...ofComment, body: termCommentPublishing };
  api.post(`${oneComment}/publish`, publishing, ({ db, ctx, params, body }) =>
    publishTermComment(db, ctx, params.commentId, body.expectedVersion),
  );
  api.post(`${oneComment}/correct`, { ...ofComment, body: termCommentCorrection }, ({ db, ctx, params, body }) =>
    correctTermComment(db, ctx, params.commentId, body),
  );
}
