/*
 * Pairs failures with the sentence a teacher gets to read, by status, by code, and for things that
 * are no API error at all.
 */
import { expect, test } from 'vitest';
import { KelvoApiError } from '#core/request/errors.ts';
import { describeGrowthError } from './growth-errors.ts';

const refusal = (status: number, code: string | null = null, message = '原因') =>
  new KelvoApiError({ code, message, requestId: null, details: null }, status);

// 'constructor' must get the general 409 wording and not something that plain objects inherit
// under that name.
test.each([
  [refusal(403), '当前账户没有执行此操作的权限。原因'],
  [refusal(409, 'ALREADY_REVERSED'), '这条成长记录已经撤销，请刷新后查看最新状态。'],
  [refusal(409, 'INSUFFICIENT_BEANS'), '星粒余额或库存已经变化，请刷新后重试。'],
  [refusal(409, 'constructor'), '操作未完成：数据或状态已经变化，请刷新后重试。原因'],
  [
    refusal(409, null, '内容已在别处更新，请核对最新内容后重试'),
    '操作未完成：数据或状态已经变化，请刷新后重试。内容已在别处更新',
  ],
  [refusal(503), '成长激励服务暂时不可用，请稍后重试。原因'],
  [refusal(400), '原因'],
  [{ status: 401, message: '请登录' }, '当前账户没有执行此操作的权限。请登录'],
  [new TypeError('Failed to fetch'), '网络异常，请检查连接'],
  [{ message: '' }, '没有说'],
  ['坏了', '没有说'],
])('%o is told to the teacher as "%s"', (failure, words) => {
  expect(describeGrowthError(failure, '没有说')).toBe(words);
});
