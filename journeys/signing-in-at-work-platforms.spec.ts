import { dingtalkStandIn } from '../src/service/platforms/stand-in/dingtalk.ts';
import { feishuStandIn } from '../src/service/platforms/stand-in/feishu.ts';
import { wecomStandIn } from '../src/service/platforms/stand-in/wecom.ts';
import { changeAccount, createClass, expect, signIn, testWithPlatforms } from './workbench.ts';

const [wecom, dingtalk, feishu] = [wecomStandIn(), dingtalkStandIn(), feishuStandIn()];
const test = testWithPlatforms({ ...wecom.platforms, ...dingtalk.platforms, ...feishu.platforms });

const cases = [
  {
    name: '企业微信',
    standIn: wecom,
    fields: [wecom.app.corpId, wecom.app.agentId, wecom.app.corpId, wecom.app.secret],
    trouble: '服务器 IP 不在企业可信IP中',
    words: '203.0.113.7',
    stranger: '关联企业',
    told: 'ww9',
  },
  {
    name: '钉钉',
    standIn: dingtalk,
    fields: [dingtalk.app.corpId, '', dingtalk.app.clientId, dingtalk.app.clientSecret],
    trouble: '没有权限 qyapi_get_department_member',
    words: 'qyapi_get_department_member',
    stranger: '别的组织',
    told: 'dingother',
  },
  {
    name: '飞书',
    standIn: feishu,
    fields: [feishu.app.tenantKey, '', feishu.app.appId, feishu.app.appSecret],
    trouble: '没有权限 contact:contact.base:readonly',
    words: 'contact:contact.base:readonly',
    stranger: '别的企业',
    told: '9c2b',
  },
];
const LABELS = ['企业标识', 'AgentId', 'Client ID', 'Client Secret'];

// The index gives each school its own address, from platform-0 to platform-2.
for (const [index, { name, standIn, trouble, words, fields, stranger, told }] of cases.entries()) {
  test(`a school connects ${name}, reads its directory, and its staff sign in there`, async ({
    page,
    browser,
    origin,
  }) => {
    await signIn(page);
    await createClass(page);
    const school = { name: `${name}学校`, slug: `platform-${index}` };
    expect((await page.request.post('/api/kelvo/v2/org/organizations', { data: school })).ok()).toBe(true);
    await page.goto('/workbench/');
    await changeAccount(page, school.name);

    await page.goto('/workbench/school/directory/sso');
    await page.getByRole('button', { name: '添加认证源' }).first().click();
    const source = page.getByRole('dialog', { name: '添加学校认证源' });
    await source.getByLabel('认证源类型').selectOption(name);
    for (const [place, value] of fields.entries())
      if (value) await source.getByLabel(LABELS[place] ?? '', { exact: true }).fill(value);
    await source.getByLabel('保存状态').selectOption('保存并启用');
    await source.getByRole('button', { name: '保存' }).click();
    await expect(page.getByText('认证源已保存。密钥不会在页面回显。')).toBeVisible();

    await page.getByRole('link', { name: '同步记录' }).click();
    await page.getByRole('button', { name: /^配置/ }).click();
    const config = page.getByRole('dialog', { name: '配置通讯录同步' });
    await config.getByLabel('同步状态').selectOption('启用');
    await config.getByRole('button', { name: '保存' }).click();
    const pull = page.getByRole('button', { name: /^立即同步/ });
    // The failure has to be set before the pull. The cast lets the set take trouble, which is a
    // plain string here.
    (standIn.troubles as Set<string>).add(trouble);
    await pull.click();
    await expect(page.getByRole('row', { name: '失败' })).toContainText(words);
    standIn.troubles.clear();
    await pull.click();
    // The failed run stays in the table, so the button is looked for in the row that waits to be
    // applied.
    await page.getByRole('row', { name: '待应用' }).getByRole('button', { name: '核对并应用' }).click();
    await page.getByRole('dialog', { name: '核对同步预览' }).getByRole('button', { name: '确认应用' }).click();
    await expect(page.getByText('同步预览已由 Core 原子应用。')).toBeVisible();

    const colleague = await (await browser.newContext({ baseURL: origin, locale: 'zh-CN' })).newPage();
    const comeAs = async (who: string) => {
      await colleague.goto(`/sso/${school.slug}`);
      await colleague.getByRole('link', { name }).click();
      await colleague.getByRole('link', { name: who }).click();
    };
    // The outsider comes first and is turned away with the identifier of their own organisation.
    // The colleague then signs in from the same browser context, so a refusal must not stand in
    // the way.
    await comeAs(stranger);
    await expect(colleague.getByText(`企业标识是 ${told}`)).toBeVisible();
    await comeAs('高雅宁');
    await expect(colleague).toHaveURL(/\/workbench\/$/);
    await expect(colleague.getByRole('heading', { level: 1 })).toContainText('高雅宁');
  });
}
