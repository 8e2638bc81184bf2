import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { servePlatforms } from '#service/platforms/stand-in/serve.ts';
import { wechatStandIn } from '#service/platforms/stand-in/wechat.ts';
import { runTestService } from '#service/testing.ts';
import { openBrowser } from './testing.ts';

const service = runTestService();
const { platforms, app, troubles } = wechatStandIn();
let standIn: Awaited<ReturnType<typeof servePlatforms>>;

beforeAll(async () => {
  standIn = await servePlatforms(platforms);
});
afterAll(() => standIn.stop());
afterEach(() => {
  vi.unstubAllEnvs();
  troubles.clear();
});

/**
 * Later entries win, so a test can replace one setting and keep the rest. `app.id` is copied at
 * the call: whoever changes it must connect again.
 */
function connect(settings: Record<string, string> = {}) {
  const connected = { SITE_URL: service.origin, PLATFORMS_URL: standIn.address, WECHAT_APP: `${app.id}:${app.secret}` };
  for (const [name, value] of Object.entries({ ...connected, ...settings })) vi.stubEnv(name, value);
}

type Page = ReturnType<typeof openBrowser>;
const AUTH = '/api/kelvo/v1/auth/wechat';

/** The code and the state with which WeChat sends the browser back, once this person has allowed it on her phone. */
async function scan(page: Page, who: string): Promise<string> {
  // The start leaves the state cookie in this browser, and the redirect's address is that of the
  // page with the code.
  const shown = (await page('GET', `${AUTH}/start?embed=1`)).headers.get('location') ?? '';
  // The link stands escaped in the HTML, so `&amp;` must become `&` before it can be fetched.
  const phone = /href="(phone\?[^"]+)"/.exec(await (await fetch(shown)).text())?.[1]?.replaceAll('&amp;', '&') ?? '';
  await fetch(new URL(`${phone}&who=${who}`, shown));
  // Asks with the same parameters as the phone's link. Only the query of the answer's `next` is
  // kept: `finish` takes it directly, without the page in between.
  const looked = await fetch(new URL(phone.replace('phone', 'scan'), shown));
  return new URL(((await looked.json()) as { next: string }).next).search;
}
const finish = async (page: Page, query: string) =>
  (await page('GET', `${AUTH}/finish${query}`)).headers.get('location');
const nameOf = async (page: Page) => (await page('GET', '/api/me')).body.user?.displayName;

test('knows a person by her unionid, also in another app; without a name she is 微信用户', async () => {
  connect();
  const first = openBrowser(service.origin);
  expect(await finish(first, await scan(first, 'oUnNameless'))).toBe('/workbench/signed-in.html');
  expect(await nameOf(first)).toBe('微信用户');
  const { publicId } = (await first('GET', '/api/me')).body.user;

  const later = openBrowser(service.origin);
  const before = app.id;
  app.id = 'wx2027010300000002'; // her openid is another there
  connect();
  await finish(later, await scan(later, 'oUnNameless'));
  app.id = before;
  expect((await later('GET', '/api/me')).body.user.publicId).toBe(publicId);
});

test.each<[string, () => void]>([
  ['WeChat refuses the code', () => troubles.add('授权码被拒绝')],
  ['the secret is an old one', () => connect({ WECHAT_APP: `${app.id}:old-secret` })],
  ['nobody answers', () => connect({ PLATFORMS_URL: 'http://127.0.0.1:9' })],
])('asks for another scan when %s', async (_case, spoil) => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  connect();
  const page = openBrowser(service.origin);
  const query = await scan(page, 'oUnXiaoyu');
  // Spoiled only after the scan: state and code are good, and what fails is trading the code for a
  // person.
  spoil();
  expect(await finish(page, query)).toBe('/wechat-done.html?expired=1');
  expect(await nameOf(page)).toBeUndefined();
  // Read before `mockRestore`, which also drops the recorded calls.
  const said = log.mock.calls.flat().join();
  log.mockRestore();
  expect(said).toContain('微信登录');
  // The trouble must be logged, but neither the app's secret nor the code may stand in the log.
  for (const secret of [app.secret, 'old-secret', new URLSearchParams(query).get('code')])
    expect(said).not.toContain(secret);
});

test('a link signs nobody in as the person who sent it, and a code works once', async () => {
  connect();
  const sender = openBrowser(service.origin);
  const query = await scan(sender, 'oUnXiaoyu');
  const code = new URLSearchParams(query).get('code');
  const reader = openBrowser(service.origin);
  // Gives the reader a state of her own, so that the sender's is refused for differing and not
  // just for want of a cookie.
  await reader('GET', `${AUTH}/start?embed=1`);
  for (const sent of [query, `?state=&code=${code}`]) await finish(reader, sent);
  expect(await nameOf(reader)).toBeUndefined();
  // The sender's code still works, since the reader's tries ended before it was traded. This
  // sign-in clears the cookie, so the same query then matches no state and asks for a new scan.
  expect(await finish(sender, query)).toBe('/workbench/signed-in.html');
  expect(await finish(sender, query)).toBe('/wechat-done.html?expired=1');
});

test('two tabs can show a code at the same time', async () => {
  connect();
  const browser = openBrowser(service.origin);
  const inFirst = await scan(browser, 'oUnXiaoyu');
  // The second start takes the state from the cookie again; a new one would make the first tab's
  // scan worthless.
  await browser('GET', `${AUTH}/start?embed=1`);
  expect(await finish(browser, inFirst)).toBe('/workbench/signed-in.html');
});

test('is offered where WeChat sends people back, and codes where they can be read', async () => {
  const offered = async (headers = {}) => {
    const { body } = await openBrowser(service.origin)('GET', '/api/auth/config', undefined, headers);
    return [body.wechatLoginConfigured, body.phoneLoginConfigured, body.wechatOrigin];
  };
  // A request as a proxy passes it on, from a visitor on another machine.
  const site = {
    'x-forwarded-host': 'kelan.example.cn',
    'x-forwarded-proto': 'https',
    'x-forwarded-for': '203.0.113.9',
  };
  expect(await offered()).toEqual([true, true, undefined]);
  expect(await offered(site)).toEqual([false, true, undefined]);
  connect({ SITE_URL: 'https://kelan.example.cn', PLATFORMS_URL: '' });
  expect(await offered()).toEqual([false, true, undefined]);
  expect(await offered(site)).toEqual([true, false, 'https://open.weixin.qq.com']);
  expect(await offered({ ...site, 'x-forwarded-proto': 'http' })).toEqual([false, false, undefined]);
  vi.stubEnv('SMS_URL', 'https://sms.example.cn/send?mobile={phone}&content={text}');
  expect(await offered(site)).toEqual([true, true, 'https://open.weixin.qq.com']);
});
