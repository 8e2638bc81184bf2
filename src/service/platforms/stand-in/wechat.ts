import { createHash, randomBytes } from 'node:crypto';
import { renderSVG } from 'uqr';
import { escapeHtml } from '../../html-page.ts';
import { handOut } from './hand-out.ts';
import { refusalPage, trialPage, whoPage } from './pages.ts';
import type { Question, Reply } from './serve.ts';

/** Who may hold the phone: `id` is the unionid, the same in all apps; the openid is another in each. */
const PEOPLE = [
  { id: 'oUnXiaoyu', name: '小雨' },
  { id: 'oUnMuzi', name: '木子🌱' },
  { id: 'oUnNameless', name: '' },
];
const REFUSES = { id: 'refuses', name: '拒绝' };

const TROUBLES = ['授权码被拒绝', '没有应答'] as const;

const refuse = (errcode: number, errmsg: string): Reply => ({ json: { errcode, errmsg } });

/** 微信 with one 网站应用. `domains`: what was entered there as 授权回调域, without a port. */
export function wechatStandIn(domains = ['127.0.0.1', 'localhost']) {
  const app = { id: 'wx2027010300000001', secret: 'wechat-secret' };
  const troubles = new Set<(typeof TROUBLES)[number]>();
  const scans = new Map<string, { info: string; next?: string }>();
  const codes = handOut<string>(600);
  const used = new Set<string>();
  const tokens = handOut<string>(7200);
  const openidOf = (who: string) =>
    `o${createHash('sha256')
      .update(app.id + who)
      .digest('base64url')
      .slice(0, 27)}`;

  /** It takes a style sheet, and its script leads on: the frame that it stands in, or the whole window. */
  function scanPage({ query }: Question): Reply {
    const back = query.get('redirect_uri') ?? '';
    const isRight =
      query.get('appid') === app.id &&
      query.get('response_type') === 'code' &&
      query.get('scope') === 'snsapi_login' &&
      URL.canParse(back) &&
      domains.includes(new URL(back).hostname);
    if (!isRight) return refusalPage('微信', '该链接无法访问');
    const scan = randomBytes(12).toString('hex');
    scans.set(scan, { info: '请使用微信扫描二维码登录“课岚网”' });
    const phone = `phone?${new URLSearchParams({ scan, back, state: query.get('state') ?? '' })}`;
    const [colour, ground] = query.get('style') === 'white' ? ['#fff', '#333'] : ['#373737', '#fff'];
    return {
      html: `<!doctype html>
<html lang="zh-CN">
  <title>微信登录</title>
  <style>
    body { margin: 0; padding: 50px; background: ${ground}; color: ${colour}; font: 14px/1.6 sans-serif }
    .impowerBox { width: 280px; margin: 0 auto; text-align: center }
    .impowerBox .title { font-size: 20px }
    .impowerBox .qrcode { width: 280px; margin-top: 15px; border: 1px solid #e2e2e2 }
    .impowerBox .info { width: 280px; margin: 0 auto }
    .impowerBox .info p { margin: 15px 0 0; padding: 7px 14px; border-radius: 100px; background: #232323; color: #fff }
  </style>
  <link rel="stylesheet" href="${escapeHtml(query.get('href') ?? 'data:text/css,')}">
  <div class="impowerBox">
    <div class="title">微信登录</div>
    <a href="${escapeHtml(phone)}" target="_blank" title="代替扫码"><img class="qrcode" alt="二维码"
      src="data:image/svg+xml,${encodeURIComponent(renderSVG(scan, { border: 1 }))}"></a>
    <div class="info"><p role="status"></p></div>
  </div>
  <script>
    async function look() {
      const { info, next } = await (await fetch('scan?scan=${scan}')).json();
      if (next) return void (${query.get('self_redirect') === 'true' ? 'window' : 'window.top'}.location = next);
      document.querySelector('.info p').textContent = info;
      setTimeout(look, 200);
    }
    look();
  </script>
</html>`,
    };
  }

  /** What the phone shows that has read the code. Whoever refuses there is sent nowhere. */
  function phonePage(question: Question): Reply {
    const { query } = question;
    const scan = scans.get(query.get('scan') ?? '');
    if (!scan) return refusalPage('微信', '二维码已失效');
    const who = query.get('who');
    if (who === null) {
      scan.info = '扫描成功，在微信中轻触允许即可登录';
      return whoPage('用谁的微信允许？', question, [
        ...PEOPLE.map(({ id, name }) => ({ id, name: name || '没有昵称的人' })),
        REFUSES,
      ]);
    }
    if (who === REFUSES.id) {
      scan.info = '你已取消此次登录';
      return refusalPage('微信', '已拒绝');
    }
    const next = new URL(query.get('back') ?? '');
    next.searchParams.set('code', codes.give(who));
    next.searchParams.set('state', query.get('state') ?? '');
    scan.next = next.href;
    return refusalPage('微信', '已允许');
  }

  function tokenFor({ query }: Question): Reply {
    const code = query.get('code') ?? '';
    if (troubles.has('没有应答')) return { silent: true };
    if (query.get('appid') !== app.id) return refuse(40013, 'invalid appid');
    if (query.get('secret') !== app.secret) return refuse(40125, 'invalid appsecret');
    if (!code) return refuse(41008, 'missing code');
    if (used.has(code)) return refuse(40163, 'code been used');
    const who = query.get('grant_type') === 'authorization_code' && codes.take(code);
    if (!who || troubles.has('授权码被拒绝')) return refuse(40029, 'invalid code');
    used.add(code);
    const person = { openid: openidOf(who), scope: 'snsapi_login', unionid: who };
    return { json: { access_token: tokens.give(who), expires_in: 7200, refresh_token: 'R1', ...person } };
  }

  function userInfo({ query }: Question): Reply {
    const who = tokens.read(query.get('access_token') ?? '');
    if (!who) return refuse(40001, 'invalid credential, access_token is invalid or not latest');
    if (query.get('openid') !== openidOf(who)) return refuse(40003, 'invalid openid');
    const nickname = PEOPLE.find(({ id }) => id === who)?.name ?? '';
    return { json: { openid: openidOf(who), nickname, headimgurl: '', privilege: [], unionid: who } };
  }

  const trials = trialPage('微信', { WECHAT_APP: `${app.id}:${app.secret}` }, TROUBLES, troubles);

  function pages(question: Question) {
    const { path, query } = question;
    if (path === '/connect/qrconnect') return scanPage(question);
    if (path === '/connect/phone') return phonePage(question);
    if (path === '/connect/scan') return { json: scans.get(query.get('scan') ?? '') ?? { info: '二维码已失效' } };
    return trials(question);
  }

  function api(question: Question): Reply {
    if (question.path === '/sns/oauth2/access_token') return tokenFor(question);
    if (question.path === '/sns/userinfo') return userInfo(question);
    return { status: 404, html: '' };
  }

  return { platforms: { 'open.weixin.qq.com': pages, 'api.weixin.qq.com': api }, app, troubles };
}
