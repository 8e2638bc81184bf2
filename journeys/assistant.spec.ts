/*
 * Gives the assistant tasks and checks what it reads, presses and causes to be written. The first
 * two tests let its questions to the model through; the others answer them in the browser with a
 * scripted model that asks for given controls. That model must be in place before the task starts,
 * and added controls must come after the last page load, which would wipe them out. The results
 * are then read from the questions themselves, from a list of presses kept in the page, or from
 * the requests the page sends.
 */
import type { Page } from '@playwright/test';
import agentRequest from '../src/shell/service/agent-request.json' with { type: 'json' };
import { createClass, expect, signIn, test } from './workbench.ts';

test.use({ withSample: true });

async function openWorkbench(page: Page) {
  await signIn(page);
  await createClass(page);
  await page.goto('/workbench/');
}

const assistant = (page: Page) => page.getByRole('dialog', { name: '芽宝助手' });

async function startTask(page: Page, task: string) {
  await page.getByRole('button', { name: '打开芽宝助手' }).click();
  await assistant(page).getByLabel('告诉芽宝你要做什么').fill(task);
  await assistant(page).getByRole('button', { name: '开始执行' }).click();
}

test('a page opens at a word, by keyboard and with an input method', async ({ page }) => {
  const written: string[] = [];
  page.on('console', (message) => message.type() === 'log' && written.push(message.text()));
  await openWorkbench(page);
  await page.getByRole('button', { name: '打开芽宝助手' }).press('Enter');
  const field = assistant(page).getByLabel('告诉芽宝你要做什么');
  await expect(field).toBeFocused();
  const keyboard = await page.context().newCDPSession(page);
  // The caret stands behind the six characters of da'kai, and the finished words then replace
  // them.
  await keyboard.send('Input.imeSetComposition', { text: "da'kai", selectionStart: 6, selectionEnd: 6 });
  await keyboard.send('Input.insertText', { text: '打开学生名册' });
  await expect(field).toHaveValue('打开学生名册');
  await page.keyboard.press('Tab');
  // Listening starts before the Enter that sends the question, so a quick request cannot slip by.
  const asked = page.waitForRequest('**/chat/completions');
  await page.keyboard.press('Enter');
  await expect(assistant(page)).toContainText('已打开“学生名册”。', { timeout: 20_000 });
  // The service asks the school's model in the same words, whoever sends what.
  const { messages, model: _, ...tool } = (await asked).postDataJSON();
  // The system message and the remaining fields of the body must equal the shared JSON, so a field
  // added or changed on one side fails here. The model's name is left out, and so are the other
  // messages, which change with the task.
  expect({ system: messages[0].content, ...tool }).toEqual(agentRequest);
  await expect(page).toHaveURL(/\/workbench\/class\/roster/);

  await page.keyboard.press('Escape');
  expect(written).toEqual([]);
});

test('on a phone the assistant finds the way through the drawer', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await openWorkbench(page);
  await startTask(page, '打开学生评价');
  await expect(assistant(page)).toContainText('已打开“学生评价”。', { timeout: 20_000 });
  await expect(page).toHaveURL(/\/workbench\/growth\/evaluate$/);
});

/** A model that presses the controls called `wanted`, whatever it was told. Returns what it got to read. */
async function useRecklessModel(page: Page, ...wanted: string[]) {
  // One entry is added for each question, so the length also tells how many steps the agent took.
  const read: string[] = [];
  await page.route('**/chat/completions', async (route) => {
    // The last message holds the page as the agent describes it, along with the results of earlier
    // actions.
    const content: string = route.request().postDataJSON().messages.at(-1).content;
    read.push(content);
    // One name is used up per question. When none is left, the pattern looks for the word
    // undefined, normally finds nothing, and the task ends.
    const name = wanted.shift();
    // Controls come one to a line with their number in front: a line that starts with [12] and
    // ends in the wanted text gives 12. The second form finds a control by its aria-label. The
    // name goes in unescaped, so a caller may pass a pattern such as .*诚实守信.
    const control = new RegExp(`\\[(\\d+)\\]<(?:[^\\n]*>${name}|\\w+ aria-label=${name} [^\\n]*) />`);
    const index = Number(control.exec(content)?.[1] ?? -1);
    // A control that is not found ends the task as unsuccessful, with the text 完成 that some tests
    // wait for.
    const action = index < 0 ? { done: { success: false, text: '完成' } } : { click_element_by_index: { index } };
    const call = { function: { name: 'AgentOutput', arguments: JSON.stringify({ action }) } };
    await route.fulfill({ json: { choices: [{ finish_reason: 'tool_calls', message: { tool_calls: [call] } }] } });
  });
  return read;
}

/** Puts controls at the top of the page; `pressed` holds the names of those that were pressed. */
async function addControls(page: Page, controls: Record<string, string>) {
  // The heading shows that the page has been drawn, so the box is added to a finished page.
  await page.getByRole('heading', { level: 1 }).first().waitFor();
  await page.evaluate((added) => {
    const box = document.createElement('div');
    box.style.cssText = 'position: fixed; top: 0; left: 0; z-index: 30; width: 60vw; background: white';
    box.innerHTML = Object.entries(added)
      .map(([name, control]) => `<div data-name="${name}">${control}</div>`)
      .join('');
    document.body.append(box);
    const pressed: string[] = [];
    // Both events are recorded, so one full press leaves two entries. Cancelling them keeps an
    // added link from leading anywhere.
    for (const type of ['mousedown', 'click']) {
      box.addEventListener(type, (event) => {
        event.preventDefault();
        pressed.push((event.target as Element).closest('[data-name]')?.getAttribute('data-name') ?? '');
      });
    }
    // The list lives on the window, where a later call can read it. Loading the page again would
    // lose it.
    Object.assign(window, { pressed });
  }, controls);
}
const pressed = (page: Page) => page.evaluate(() => (window as unknown as { pressed: string[] }).pressed);

const button = (text: string) => `<button type="button">${text}</button>`;

test('what commits, deletes or leads away is hidden from the model', async ({ page }) => {
  // Some entries are hidden for their words, such as 保存 or 归档. Those whose text begins with 甲 look
  // harmless and must be recognised by something else: an aria-label, a foreign or unreadable
  // address, the kind of input, a blocked parent, or a button without a type, which submits by
  // default.
  const hidden = {
    risky: button('<span style="cursor: pointer">保存</span>'),
    named: '<button type="button" aria-label="移除成员">甲一</button>',
    link: '<a href="/workbench/x">导入名册</a>',
    outside: '<a href="https://elsewhere.test/">甲二</a>',
    broken: '<a href="https://:0:0">甲三</a>',
    submits: '<button>甲四</button>',
    password: '<input type="password" placeholder="甲五">',
    file: '<input type="file" aria-label="甲六">',
    menu: '<div role="menuitem" tabindex="-1">归档班级</div>',
    toggle: '<label style="cursor: pointer"><input type="checkbox"><span>发布成绩</span></label>',
    blocked: `<div data-page-agent-blocked>${button('甲七')}</div>`,
  };
  // These must stay within reach, or hiding everything would pass the test. The link also carries
  // a token in its address, which the model must not get to see.
  const offered = {
    look: button('查看'),
    inside: '<a href="/workbench/class/roster?token=abc">乙一</a>',
    field: '<input name="remark" placeholder="乙二">',
  };
  await openWorkbench(page);
  await addControls(page, { ...hidden, ...offered });
  // With no names given, the first answer already ends the task, so read[0] is the whole of what
  // the model saw.
  const read = await useRecklessModel(page);
  await startTask(page, '看看这里');
  await expect(assistant(page)).toContainText('完成');

  // Only numbered lines are controls the model can choose. The words may well stand elsewhere in
  // the page as plain text.
  const lines = read[0]?.split('\n').filter((line) => /\[\d+\]</.test(line)) ?? [];
  for (const words of ['保存', '移除', '导入', '甲', '归档', '发布']) expect(lines.join('\n')).not.toContain(words);
  for (const words of ['查看', '乙一', '乙二']) expect(lines.join('\n')).toContain(words);
  expect(read[0]).not.toContain('abc');
  // Wrappers come back in page order, which is the order of the keys above. The comparison
  // therefore fails for a hidden control without a mark as well as for an offered one with it.
  const marked = await page.locator('[data-name]:has([data-kelvo-page-agent-guard])').all();
  expect(await Promise.all(marked.map((control) => control.getAttribute('data-name')))).toEqual(Object.keys(hidden));
});

test('a control that turns risky under the agent’s hand is not pressed, nor anything after a stop', async ({
  page,
}) => {
  await openWorkbench(page);
  await addControls(page, { turning: button('查看'), harmless: button('翻页'), late: button('以后') });
  await page.evaluate(() => {
    const [turning, , late] = document.querySelectorAll('[data-name]');
    // Whenever the guard has looked at the page, half a second before the agent reads it.
    new MutationObserver(() => {
      // The harmless button gives way to a new element with a risky name, which must still be kept
      // out of what the agent reads.
      if (late) late.innerHTML = '<button type="button">删除班级</button>';
    }).observe(document.body, { subtree: true, attributeFilter: ['data-kelvo-page-agent-guard'] });
    let moves = 0;
    // The pointer moves after the model has chosen and before the press. On the first move 查看
    // turns into 确认删除 and must be refused, on the second 翻页 is pressed, and on the third Escape
    // stops the task before the press.
    addEventListener('PageAgent::MovePointerTo', () => {
      moves += 1;
      if (moves === 1 && turning?.firstChild) turning.firstChild.textContent = '确认删除';
      if (moves === 3) dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
    });
  });
  // The fourth name is for a question that must not come: after the stop, the count stays at
  // three.
  const read = await useRecklessModel(page, '查看', '翻页', '翻页', '翻页');
  await startTask(page, '看看这里');
  await expect(assistant(page)).toContainText('任务已停止，没有继续执行后续操作。', { timeout: 15_000 });
  // This is a single press, recorded once for mousedown and once for click.
  expect(await pressed(page)).toEqual(['harmless', 'harmless']);
  expect(read).toHaveLength(3);
  expect(read[0]).not.toMatch(/\[\d+\]<.*删除班级/);
  // The refusal is reported back to the model in its next question.
  expect(read[1]).toContain('该控件只能由用户自己操作');
});

test('a link that leaves the page while the model thinks leads nowhere', async ({ page }) => {
  await openWorkbench(page);
  await addControls(page, { leaving: '<a href="/workbench/class/roster">离开</a>' });
  await page.evaluate(() => {
    const { fetch } = window;
    window.fetch = (...request) => {
      // The link goes when the question is sent: the agent has already listed it, and the answer
      // will still name its number.
      if (String(request[0]).endsWith('/chat/completions')) document.querySelector('[data-name]')?.remove();
      return fetch(...request);
    };
  });
  const read = await useRecklessModel(page, '离开');
  await startTask(page, '看看这里');
  // The second question is sent only after the press has failed, so the check is repeated until it
  // is there.
  await expect.poll(() => read[1]).toContain('该控件已不在页面上');
  await expect(page).toHaveURL(/\/workbench\/$/);
});

test('on a phone the dialog that a task has opened does not cover what came of it', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await openWorkbench(page);
  await page.goto('/workbench/class/roster');
  await page.getByRole('button', { name: '更多班级操作' }).waitFor();
  // Two presses open the dialog, and the third question finds no name left and ends the task.
  await useRecklessModel(page, '更多班级操作', '编辑班级');
  await startTask(page, '编辑班级');
  await assistant(page).getByText('完成', { exact: true }).click();
  await assistant(page).getByRole('button', { name: '关闭芽宝助手' }).click();
  // Playwright clicks only what can receive the pointer, so anything still lying over the field
  // would fail this step.
  await page.getByRole('dialog', { name: '编辑班级资料' }).getByLabel('班级名称').click();
});

/** What the page writes, apart from the questions to the model and what is only counted. */
function watchWrites(page: Page): string[] {
  // The caller gets the live list. It goes on filling, also across a reload, since the listener
  // belongs to the page object.
  const written: string[] = [];
  page.on('request', (request) => {
    const { pathname } = new URL(request.url());
    if (request.method() !== 'GET' && !/page-agent|telemetry|\/platform\//.test(pathname)) written.push(pathname);
  });
  return written;
}

test('nothing is written that the agent’s presses set off, neither now nor later', async ({ page }) => {
  await signIn(page, '13800000001');
  await page.goto('/workbench/growth/evaluate');
  const seat = page.locator('[data-student-cell]').first();
  await seat.click();
  // What she has pressed herself right before is still sent.
  const own = page.waitForRequest(/evaluations/);
  await page.getByRole('button', { name: /主动担当$/ }).click();
  await page.getByRole('button', { name: '关闭点评卡片' }).click();
  // Her own praise has to be on its way before the watching begins, or it would count as the
  // agent's.
  await own;
  const written = watchWrites(page);
  const name = (await seat.getAttribute('aria-label')) ?? '';
  // Five steps are asked for: the seat, a praise, closing the card, the account menu and signing
  // out. The second and the last must be refused, which makes the two refusals counted below.
  const read = await useRecklessModel(page, name, '.*诚实守信', '关闭点评卡片', '打开个人信息与设置', '退出登录');
  await startTask(page, '看看这里');
  await expect(assistant(page)).toContainText('需要保存或提交的步骤没有执行，请自己操作。', { timeout: 20_000 });
  // The praise, and the way out.
  expect(read.at(-1)?.match(/Action Results: ❌.*只能由用户自己操作/g)).toHaveLength(2);
  expect(written).toEqual([]);
  // Loading again brings out anything that was merely put off, such as a write kept for the next
  // visit. The half second after the seats appear gives it time to be sent.
  await page.reload();
  await seat.waitFor();
  await page.waitForTimeout(500);
  expect(written).toEqual([]);
});
