/*
 * Pins the limits the assistant works within: which tasks and pages are refused, what is masked
 * before text reaches the model, and which addresses its fetch accepts. The rules and the
 * redaction are called directly as plain functions, while the fetch test goes through a test tab
 * that captures the request. One test measures time, because the redaction patterns run over whole
 * page texts.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import { checkAssistantTask, isSensitivePage } from './assistant-rules.ts';
import { guardedModelFetch } from './model-client.ts';
import { redactModelRequest, redactPageContent } from './redaction.ts';

afterEach(() => vi.unstubAllGlobals());

// An undefined reason means the task is allowed. The pair of 500 and 501 characters fixes the
// limit on both sides, and the blank task shows that trimming comes first.
test.each([
  [undefined, '打开考勤点名'],
  [undefined, '好'.repeat(500)],
  ['任务描述过长，请缩短后重试。', '好'.repeat(501)],
  ['请先告诉芽宝你要做什么。', ' \n '],
  ['该任务涉及高风险操作，请直接进入对应页面手动完成。', '删除初二全部作业'],
])('a task is refused with %s', (reason, task) => {
  expect(checkAssistantTask(task)).toEqual(reason ? { allowed: false, reason } : { allowed: true });
});

test.each([
  ['/workbench/settings', true],
  ['/workbench/settings/account', true],
  ['/workbench/school/access/roles', true],
  ['/workbench/settings-help', false],
  ['/workbench/school/overview', false],
])('the page %s is sensitive: %s', (path, sensitive) => {
  expect(isSensitivePage(path)).toBe(sensitive);
});

// Twelve digits stay because the long-number mask needs 16 to 19. An 18-digit identity number
// keeps its first six digits, which proves its pattern runs before the general one, which would
// keep only four.
test.each([
  ['电话13812345678。', '电话138****5678。'],
  ['号码 123456789012', '号码 123456789012'],
  ['写给lin.xiao@school.edu.cn吧', '写给l***@school.edu.cn吧'],
  ['330106201203180012', '330106********0012'],
  ['33010620120318001X', '330106********001X'],
  ['学籍号G330106201203180012L', '学籍号G330106********0012L'],
  ['+8613812345678，8613812345678', '+86138****5678，86138****5678'],
  ['6222021234567890123', '6222********0123'],
  ['bearer abc.def-123', 'Bearer [REDACTED]'],
  ['token: abc123 sid=x', 'token=[REDACTED] sid=[REDACTED]'],
  ['<input type="password" value="geheim">', '<input type="password" value="[REDACTED]">'],
])('the model reads %s as %s', (text, read) => {
  expect(redactPageContent(text)).toBe(read);
  // Masked text must survive a second pass unchanged, since the agent redacts the page content and
  // then the whole request that contains it.
  expect(redactPageContent(read)).toBe(read);
});

test('a long text holds up nothing, whatever it is made of', () => {
  // Each piece starts or nearly completes some pattern over and over, which is where unbounded
  // matching would turn quadratic.
  const pieces = ['x', '1', 'a.', 'a@', '好', ' ', '<input ', 'http://a', 'token ', '.a@a'];
  const started = performance.now();
  for (const piece of pieces) {
    // repeat() drops the fraction: '<input ' has 7 characters and is repeated 14285 times, giving
    // 99,995.
    const content = piece.repeat(100_000 / piece.length);
    redactModelRequest({ messages: [{ role: 'user', content }] });
  }
  // The limit of one second covers all the pieces together.
  expect(performance.now() - started).toBeLessThan(1000);
});

test('on the way to the model go queries, numbers in groups and what is left of a number or name', () => {
  const content = [
    'Current Page: [课岚网](http://tab.test/workbench/class/roster?classId=7&q=(a)b#x)',
    '<sys>Page navigated to → http://tab.test/workbench/?invitation=abc</sys>',
    '[3]<a href=/workbench/join?t=abc>加入 />',
    '[4]<button aria-label=联系陈思远的妈妈 138123456...>电话 />',
    '[5]<button aria-label=标记完成：给新转来的学生欧阳思...>138 1234 5678 或 138-1234-5678 />',
  ].join('\n');
  // The whole name 陈思远 stays, because only up to three Han characters directly before the dots are
  // cut, as with 欧阳思.
  const [message] = redactModelRequest({ messages: [{ role: 'user', content }] }).messages as { content: string }[];
  expect(message?.content.split('\n')).toEqual([
    'Current Page: [课岚网](http://tab.test/workbench/class/roster)',
    '<sys>Page navigated to → http://tab.test/workbench/</sys>',
    '[3]<a href=/workbench/join>加入 />',
    '[4]<button aria-label=联系陈思远的妈妈 ...>电话 />',
    '[5]<button aria-label=标记完成：给新转来的学生...>138 **** 5678 或 138-****-5678 />',
  ]);
});

test('the agent reaches the model and nothing else', async () => {
  const tab = openTab();
  const model = '/api/kelvo/v1/page-agent/v1';
  // The last two share the prefix only as text: one continues it without a slash, the other
  // resolves to /api/kelvo/v1/page-agent/config.
  for (const address of ['https://elsewhere.test/v1/chat', '/api/me', `${model}2/chat`, `${model}/../config`]) {
    await expect(guardedModelFetch(address)).rejects.toThrow('芽宝模型请求目标未获授权');
  }
  void guardedModelFetch(`${model}/chat/completions`, { method: 'POST', headers: { Accept: 'text/html' } });
  const request = await tab.request(`${model}/chat/completions`);
  expect(request.headers.get('accept')).toBe('application/json');
  expect(tab.sent).toEqual([]);
});
