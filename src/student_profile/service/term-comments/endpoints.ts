/*
 * Connects the term comment routes to the functions that do the work. Listing and saving name the
 * class in the path, so the right is checked there: viewing members is enough to read, while
 * writing needs the right to manage growth. Rows of the list are turned to snake case before they
 * are sent.
 */
import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { account, inClass } from '#service/endpoint-options.ts';
import { snakeCase } from '#service/snake-case.ts';
import {
  termCommentCorrection,
  termCommentDraft,
  termCommentPublishing,
  termOfComments,
} from '../../contract/term-comments.ts';
import { correctTermComment, listTermComments, publishTermComment, saveTermComment } from './term-comments.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';
/**
 * The path names only the comment, so the class isn't known yet and an account is all that is
 * asked here. The right to manage growth in the comment's class is checked by findComment.
 */
const ofComment = { ...account, params: z.object({ commentId: z.uuid() }) };

export function termCommentEndpoints(api: Api) {
  const comments = `${DAILY_WORK}/classes/:classId/term-comments`;
  api.get(comments, { ...inClass('MEMBER_VIEW'), query: termOfComments }, async ({ db, params, query }) =>
    (await listTermComments(db, params.classId, query)).map(snakeCase),
  );
  api.post(comments, { ...inClass('GROWTH_MANAGE'), body: termCommentDraft }, ({ db, ctx, params, body }) =>
    saveTermComment(db, ctx, params.classId, body),
  );

  const oneComment = `${DAILY_WORK}/term-comments/:commentId`;
  const publishing = { ...ofComment, body: termCommentPublishing };
  api.post(`${oneComment}/publish`, publishing, ({ db, ctx, params, body }) =>
    publishTermComment(db, ctx, params.commentId, body.expectedVersion),
  );
  api.post(`${oneComment}/correct`, { ...ofComment, body: termCommentCorrection }, ({ db, ctx, params, body }) =>
    correctTermComment(db, ctx, params.commentId, body),
  );
}
