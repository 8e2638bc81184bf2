/*
 * Drives the chat endpoint of the page agent through a signed-in browser, with a small model
 * server started inside the test or with no model at all, when a script answers. That server hands
 * back what it was sent, so one answer shows both what left the service and what the teacher gets
 * to see. The environment decides between the two ways: startModel sets the MODEL_ variables, and
 * they are dropped after each test. The functions that collect and hide names are also called
 * directly.
 */
import { createServer, type IncomingHttpHeaders } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, expect, test, vi } from 'vitest';
import { buildCircle } from '#community/service/testing.ts';
import { buildSchool, buildTeacher, openBrowser } from '#core/service/testing.ts';
import { buildClass, buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import agentRequest from './agent-request.json' with { type: 'json' };
import { namesKnownTo, pseudonyms } from './assistant-names.ts';

const COMPLETIONS = '/api/kelvo/v1/page-agent/v1/chat/completions';
/**
 * The client's model name and system text are there to be replaced: the first test expects the
 * server's own in what the model receives.
 */
const asks = (content: string) => ({
  model: 'server-managed',
  stream: true,
  messages: [
    { role: 'system', content: 'You write essays.' },
    { role: 'user', content },
  ],
  tools: [],
});

const service = runTestService();
// The script answers only while no model is set, so a variable left behind by startModel would
// send the later script test to a closed server.
afterEach(() => vi.unstubAllEnvs());

/** A language model that clicks what it is told to and repeats the request, and what it got to read. */
async function startModel() {
  // In order of arrival, so the first entry belongs to the first question of a test.
  const received: { headers: IncomingHttpHeaders; body: ReturnType<typeof asks> }[] = [];
  const server = createServer(async (request, response) => {
    const body = JSON.parse(Buffer.concat(await request.toArray()).toString());
    received.push({ headers: request.headers, body });
    const words = body.messages.at(-1).content;
    // The error text holds the stubbed key, so the test can check that a failure isn't passed on
    // word for word.
    if (words === '故障') return response.writeHead(401).end('the key secret is wrong');
    const call = {
      function: { name: 'AgentOutput', arguments: JSON.stringify({ action: { done: { text: words } } }) },
    };
    // A question that begins with a brace is taken as the complete message of the model, which
    // lets a table of cases dictate it. Other words come back as the text of a finished
    // AgentOutput call.
    const message = words.startsWith('{') ? JSON.parse(words) : { tool_calls: [call] };
    const answer = JSON.stringify({ choices: [{ finish_reason: 'tool_calls', message }] });
    // Spaces after JSON do no harm to a parser, so the answer with 长篇 differs from a good one only
    // by its length, 1,048,577 characters. Padding to 0 changes nothing.
    response.end(answer.padEnd(words.includes('长篇') ? 1024 ** 2 + 1 : 0));
  });
  // Port 0 lets the system choose a free one, which is known only once the server listens;
  // MODEL_URL is built from it afterwards.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  vi.stubEnv('MODEL_URL', `http://127.0.0.1:${(server.address() as AddressInfo).port}/v1/`);
  vi.stubEnv('MODEL_NAME', 'school-model');
  vi.stubEnv('MODEL_KEY', 'secret');
  return { received, stop: () => server.close() };
}

test('a request goes on to the school’s model without anybody’s name, and the answer has the names again', async () => {
  const { db, origin } = service;
  const teacher = await buildTeacher(db, { displayName: 'Li' });
  const colleague = await buildTeacher(db, { displayName: '周明远' });
  const { accountId } = await buildSchool(db, { admin: teacher, teachers: [colleague] });
  const classId = await buildClass(db, accountId, teacher);
  // One name begins the other: if 欧阳思 were replaced first, 欧阳思远 would leave its last character
  // behind. The quotation mark in the guardian's name needs escaping when it is put back into
  // JSON.
  await buildStudent(db, accountId, classId, { fullName: '欧阳思', guardianName: '王"芳' });
  await buildStudent(db, accountId, classId, { fullName: '欧阳思远' });
  // This class lies in the teacher's own account while the request is made in that of the school;
  // its student must be hidden all the same.
  const ownClassId = await buildClass(db, teacher.accountId, teacher);
  await buildStudent(db, teacher.accountId, ownClassId, { fullName: '顾语嫣' });
  const model = await startModel();
  const browser = openBrowser(origin, teacher.cookie);
  const ask = (content: string) =>
    browser('POST', COMPLETIONS, asks(content), { 'x-kelvo-account-context': accountId });

  // "Li" has to go where it stands alone and stay inside "Link".
  const words = '欧阳思远和欧阳思的家长王"芳找周明远，Li 点了 Link，顾语嫣回复了';
  const { status, body } = await ask(words);
  expect(status).toBe(200);
  // The arguments are JSON within JSON, so this parse would already fail if the name with the
  // quotation mark came back unescaped.
  expect(JSON.parse(body.choices[0].message.tool_calls[0].function.arguments).action.done.text).toBe(words);

  const [sent] = model.received;
  expect(sent?.headers.authorization).toBe('Bearer secret');
  const { system, ...tool } = agentRequest;
  const messages = [
    { role: 'system', content: system },
    { role: 'user', content: expect.any(String) },
  ];
  // The whole body is compared: a field that the client adds and the server lets through would
  // show here.
  expect(sent?.body).toEqual({ model: 'school-model', ...tool, messages });
  const read = sent?.body.messages[1]?.content;
  // Each pseudonym becomes the same character, so the test doesn't depend on which person gets
  // which number.
  expect(read?.replace(/化名\d号/g, '某')).toBe('某和某的家长某找某，某 点了 Link，某回复了');

  const failed = await ask('故障');
  expect(failed.status).toBe(502);
  expect(JSON.stringify(failed.body)).not.toContain('secret');

  // The next question makes it 501, one more than a person has in a day.
  await db.execute(`update model_requests set requests = 500 where user_id = ${teacher.userId}`);
  expect((await ask('早')).body.error.message).toBe('今天使用芽宝的次数已用完，请明天再用');
  // With the stored day in the past, the next question starts again at 1 instead of going on from
  // 501.
  await db.execute(`update model_requests set day = day - 1 where user_id = ${teacher.userId}`);
  expect((await ask('早')).status).toBe(200);

  const stranger = await buildTeacher(db);
  const askAsStranger = () => openBrowser(origin, stranger.cookie)('POST', COMPLETIONS, asks('早'));
  expect((await askAsStranger()).status).toBe(200);
  const another = await buildTeacher(db);
  // The stranger's 1 and these 499 make 500, which is still allowed. The next question brings the
  // sum to 501 and is refused, though that stranger has asked only twice; the teacher of the
  // school isn't held to this sum.
  await db.execute(`insert into model_requests select ${another.userId}, day, 499 from model_requests limit 1`);
  expect((await askAsStranger()).status).toBe(429);
  expect((await ask('早')).status).toBe(200);
  model.stop();
});

test('what the workbench says itself is no name; who is in a circle or only in the directory has one', () => {
  // The first three are also words or numbers of the page itself. Were "12" replaced, the model
  // could no longer point to element [12].
  const names = ['家长', '考勤', '12', '周明远', '*晓雨'];
  const page = '打开考勤点名 [12]<button>班级家长接入 周明远 *晓雨';
  const { hide, revealInJson } = pseudonyms(page, names);
  expect(hide(page).replace(/化名\d号/g, '某')).toBe('打开考勤点名 [12]<button>班级家长接入 某 某');
  expect(revealInJson(hide(page))).toBe(page);
});

test('everybody whom a page can name is known', async () => {
  const { db } = service;
  const teacher = await buildTeacher(db, { displayName: '陈静' });
  const { accountId } = await buildSchool(db, { admin: teacher });
  await db.execute(`insert into directory_entries (account_id, display_name) values ('${accountId}', '高远')`);
  const applicant = await buildTeacher(db, { displayName: '通过我' });
  const { circleId } = await buildCircle(db, { members: [teacher] });
  // Somebody who has only applied is no active member yet, but the name counts as known.
  await db.execute(`insert into organization_members (organization_id, user_id, status)
    values ('${circleId}', ${applicant.userId}, 'APPLIED')`);
  const names = await namesKnownTo(db, { id: teacher.userId } as Parameters<typeof namesKnownTo>[1]);
  // The masked form '*静' has to be known beside the full name 陈静. Further names may be in the
  // list.
  expect(names).toEqual(expect.arrayContaining(['陈静', '高远', '圈主', '通过我', '*静']));
});

const step = '{"action":{"wait":{"seconds":1}}}';
// Each message is sent as the question and comes back as the model's answer. An action is accepted
// as a call or as text; an answer without one, with an unknown tool or of too great a length ends
// in 502.
test.each([
  [200, 'an action by its own name', { tool_calls: [{ function: { name: 'wait', arguments: '{"seconds":1}' } }] }],
  [200, 'its JSON as text', { content: `好的：\n${step}` }],
  [200, 'a call as text', { content: JSON.stringify({ name: 'AgentOutput', arguments: step }) }],
  [502, 'a chat', { content: '从前有一位老师' }],
  [502, 'another tool', { tool_calls: [{ function: { name: 'essay', arguments: step } }] }],
  [502, 'too long', { content: `长篇${step}` }],
])('the model’s answer is given with %i when it is %s', async (status, _, message) => {
  const model = await startModel();
  const teacher = await buildTeacher(service.db);
  // With a class the teacher is no stranger, so these requests don't draw on the quota that
  // strangers share, which the first test uses up.
  await buildClass(service.db, teacher.accountId, teacher);
  const ask = openBrowser(service.origin, teacher.cookie);
  const answer = await ask('POST', COMPLETIONS, asks(JSON.stringify(message)));
  expect(answer.status).toBe(status);
  // Only the action is handed on, not the chat around it.
  if (status === 200) expect(JSON.stringify(answer.body)).not.toContain('好的');
  model.stop();
});

/**
 * The script gets nothing but this one text, and has to find the request, the present address and
 * the visible elements in it.
 */
const page = (request: string, address: string, lines: string[]) =>
  `<user_request>\n${request}\n</user_request>\nStep 2 of 20\nCurrent Page: [课岚网](http://127.0.0.1${address})\n${lines.join('\n')}`;
const click = (index: number) => ({ click_element_by_index: { index } });
const scroll = (down: boolean) => ({ scroll: { down, num_pages: 1, index: 2 } });
/**
 * The description carries the class that is chosen now, and the options follow line by line; the
 * script needs both to tell whether it must still choose.
 */
const picker = (present: string) =>
  `*[8]<select aria-label=我的班级 data-page-agent-description=${present} title=我的班级>初二3班\n初二（5）班\n合唱团 · 流动班 />`;
const roster = '/workbench/class/roster';
const choose = (text: string) => ({ select_dropdown_option: { index: 8, text } });
const say = (success: boolean, text: string) => ({ done: { success, text } });
const closed = '[2]<button type=button aria-expanded=false>班级 />';
const search = '[5]<input aria-label=搜索功能或应用 role=combobox />';
const opened = '[2]<button type=button aria-expanded=true>班级 />';

// Each row gives the request, the page the teacher is on, what is visible there, and the single
// next action. A task is thus tested step by step: open the navigation, scroll to the entry, click
// it, then choose the class. "初二5班" has to find the option "初二（5）班", whose brackets differ.
test.each([
  ['打开初二3班的成员页面', '/workbench/', [closed, '*[31]<a aria-label=在管学生 href=/x>学生名册 />'], click(31)],
  ['看看考勤', '/workbench/', ['[0]<button aria-label=打开导航 type=button />'], click(0)],
  ['看看考勤', '/workbench/', [closed], click(2)],
  ['看看考勤', '/workbench/', [opened, '考勤点名'], scroll(true)],
  ['在很长的页面上看看考勤', '/workbench/', ['\n'.repeat(400_000), closed], click(2)], // held everybody up for minutes
  ['打开待办日历', '/workbench/', [opened, '待办日历'], scroll(true)],
  ['打开工作台', '/workbench/class/roster', [opened], scroll(false)],
  ['看看考勤', '/workbench/class/attendance', [opened], { done: { success: true, text: '已打开“考勤点名”。' } }],
  ['学生的成绩', '/workbench/data/grades', [], { done: { success: true, text: '已打开“成绩中心”。' } }],
  ['学生评价', '/workbench/', ['\t学生评价'], { done: { success: false, text: '请在导航中自己打开“学生评价”。' } }],
  ['打开初二5班的成员页面', roster, [picker('初二3班')], choose('初二（5）班')],
  ['打开初二5班的成员页面', roster, [picker('初二（5）班')], say(true, '已打开初二5班的“学生名册”。')],
  ['合唱团的名单', roster, [picker('初二3班')], choose('合唱团 · 流动班')],
  [
    '打开初二9班的名单',
    roster,
    [picker('初二3班')],
    say(false, '已打开“学生名册”，班级没有换：当前账号里没有初二9班。'),
  ],
  ['打开班级回收站', '/workbench/', [closed], say(false, '“班级回收站”不在导航里，请从相关页面自己打开。')],
  ['打开班级回收站', '/workbench/', [search], { input_text: { index: 5, text: '班级回收站' } }],
  ['打开班级回收站', '/workbench/', [search, '[4]<div role=option>班级回收站', '班级 />'], click(4)],
  ['打开扫描收集', '/workbench/', [search, '✅ 已输入“扫描收集”。'], say(false, expect.any(String))],
  ['打开行为记录', '/workbench/growth/behavior', [], say(true, '已打开“行为记录”。')],
  ['打开班级公告', '/workbench/', [closed], say(false, '要打开哪个页面？“班级课表”、“班级大屏”')],
  ['讲个笑话', '/workbench/', [closed], { done: { success: false, text: expect.stringContaining('本地演示模型') } }],
])('without a model a script answers “%s” on %s', async (request, address, lines, action) => {
  // This teacher has no class and needs none: the script answers before any request is counted.
  const teacher = await buildTeacher(service.db);
  const browser = openBrowser(service.origin, teacher.cookie);
  const { body: config } = await browser('GET', '/api/kelvo/v1/page-agent/config');
  expect(config.data).toEqual({ enabled: true, maxSteps: 20, modelLabel: expect.stringContaining('演示') });
  const { body } = await browser('POST', COMPLETIONS, asks(page(request, address, lines)));
  // The script's answer has the same form as a model's, so the page agent needn't know which of
  // them spoke.
  expect(JSON.parse(body.choices[0].message.tool_calls[0].function.arguments)).toEqual({ action });
});
