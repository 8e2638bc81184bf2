import { expect, test } from 'vitest';
import { commentTermOf } from './comment-term.ts';
import {
  canCorrectTermComment,
  canPublishTermComment,
  isCurrentTermCommentRequest,
  nextTermCommentRequest,
  normalizeTermSelection,
  reduceTermCommentEditor,
  summarizeTermCommentProgress,
  type TermCommentEditorAction,
  type TermCommentEditorState,
  validateCorrectionReason,
  validateTermCommentBody,
} from './term-comments-page.ts';

const term = { academicYear: '2026-2027', termName: '第一学期' };

test.each([
  ['2026-09-01', '2026-2027 第一学期'],
  ['2026-12-31', '2026-2027 第一学期'],
  ['2027-02-28', '2026-2027 第一学期'],
  ['2028-02-29', '2027-2028 第一学期'],
  ['2027-03-01', '2026-2027 第二学期'],
  ['2027-08-31', '2026-2027 第二学期'],
])('comments written on %s are those of %s', (day, name) => {
  expect(Object.values(commentTermOf(day)).join(' ')).toBe(name);
});

test('a typed year and term are trimmed, or refused when nobody could have meant them', () => {
  expect(normalizeTermSelection({ academicYear: ` ${'6'.repeat(30)} `, termName: '春'.repeat(100) })).toEqual({
    academicYear: '6'.repeat(30),
    termName: '春'.repeat(100),
  });
  expect(normalizeTermSelection({ ...term, academicYear: '6'.repeat(31) })).toBeNull();
  expect(normalizeTermSelection({ ...term, termName: '  ' })).toBeNull();
});

test('only the newest reading of the comments counts', () => {
  const first = nextTermCommentRequest(null, 'class', term);
  const second = nextTermCommentRequest(first, 'class', term);
  expect([first.sequence, second.sequence]).toEqual([1, 2]);
  expect(isCurrentTermCommentRequest(first, null)).toBe(false);
  expect(isCurrentTermCommentRequest(first, second)).toBe(false);
  expect(isCurrentTermCommentRequest(second, { ...second, termName: '第二学期' })).toBe(false);
  expect(isCurrentTermCommentRequest(second, { ...second })).toBe(true);
});

const saving: TermCommentEditorState = { kind: 'saving', body: '认真' };
const editing: TermCommentEditorState = { kind: 'editing', body: '认真' };
const failed: TermCommentEditorState = { kind: 'error', body: '认真', message: '断线' };

test.each<[TermCommentEditorState, TermCommentEditorAction, TermCommentEditorState]>([
  [saving, { type: 'CHANGE', body: '改' }, saving],
  [saving, { type: 'SAVE_FAILED', message: '断线' }, failed],
  [saving, { type: 'SAVE_CONFLICT', message: '已更新' }, { kind: 'conflict', body: '认真', message: '已更新' }],
  [saving, { type: 'SAVE_SUCCEEDED' }, { kind: 'idle' }],
  [editing, { type: 'SAVE_SUCCEEDED' }, editing],
  [editing, { type: 'SAVE_STARTED' }, saving],
  [failed, { type: 'CHANGE', body: '认真。' }, { kind: 'editing', body: '认真。' }],
  [failed, { type: 'SAVE_STARTED' }, saving],
  [{ kind: 'idle' }, { type: 'SAVE_STARTED' }, { kind: 'idle' }],
  [{ kind: 'idle' }, { type: 'CHANGE', body: '改' }, { kind: 'idle' }],
  [saving, { type: 'CANCEL' }, { kind: 'idle' }],
])('the editor: %j and %j', (state, action, next) => {
  expect(reduceTermCommentEditor(state, action)).toEqual(next);
});

test('texts are measured without the blanks around them', () => {
  expect(validateTermCommentBody('  ')).toBe('评语内容不能为空');
  expect(validateTermCommentBody(` ${'好'.repeat(2000)} `)).toBeNull();
  expect(validateTermCommentBody('好'.repeat(2001))).toBe('评语长度不能超过 2000 个字符');
  expect(['好', '好'.repeat(501)].map(validateCorrectionReason)).not.toContain(null);
  expect(['好的', '好'.repeat(500)].map(validateCorrectionReason)).toEqual([null, null]);
});

test('only what is stored can be finalised or corrected', () => {
  const stored = { commentId: 'a', version: 1 };
  expect(canPublishTermComment({ status: 'DRAFT', ...stored })).toBe(true);
  expect(canPublishTermComment({ status: 'DRAFT', ...stored, commentId: null })).toBe(false);
  expect(canCorrectTermComment({ status: 'PUBLISHED', ...stored, version: null })).toBe(false);
  expect(canCorrectTermComment({ status: 'DRAFT', ...stored })).toBe(false);
  const commentOf = (status: 'DRAFT' | 'PUBLISHED' | null, hasLeft = false) => ({ status, hasLeft });
  const ofClass = [commentOf(null), commentOf('DRAFT'), commentOf('PUBLISHED'), commentOf(null)];
  const progress = summarizeTermCommentProgress([...ofClass, commentOf('DRAFT', true)]);
  expect(progress).toEqual({ total: 4, drafted: 2, published: 1, missing: 2 });
});
