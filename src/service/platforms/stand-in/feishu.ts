import { handOut } from './hand-out.ts';
import { refusalPage, trialPage, whoPage } from './pages.ts';
import type { Question, Reply } from './serve.ts';
import { newSchool, type Worker } from './work-platform.ts';

const RIGHTS = [
  'contact:contact.base:readonly',
  'contact:department.base:readonly',
  'contact:department.organize:readonly',
  'contact:user.base:readonly',
  'contact:user.department:readonly',
  'contact:user.employee:readonly',
  'contact:user.email:readonly',
  'contact:user.phone:readonly',
] as const;
type Right = (typeof RIGHTS)[number];

const TROUBLES = [
  '通讯录权限范围不是全部成员',
  '读到一半断开',
  '调用过于频繁',
  '此人不在应用的可用范围内',
  ...RIGHTS.map((right) => `没有权限 ${right}` as const),
] as const;

const ROOT = '0';
const MOST = 50;

const STRANGER = { id: 'stranger', name: '别的企业的人' };
const CANCEL = { id: 'cancel', name: '取消' };

/** 飞书, with one school and its app. */
export function feishuStandIn() {
  const app = { tenantKey: '7f1a', appId: 'cli_1', appSecret: 'feishu-secret' };
  const school = newSchool();
  const left = new Set<string>();
  const troubles = new Set<(typeof TROUBLES)[number]>();
  /** The paths that were asked, in order. */
  const asked: string[] = [];
  const codes = handOut<{ who: string; back: string }>(300);
  const userTokens = handOut<string>(7200);
  const appTokens = handOut<true>(7200);
  const may = (right: Right) => !troubles.has(`没有权限 ${right}`);

  function signInPage(question: Question): Reply {
    const { query } = question;
    const [back, state] = [query.get('redirect_uri') ?? '', query.get('state') ?? ''];
    if (query.get('client_id') !== app.appId || query.get('response_type') !== 'code')
      return refusalPage('飞书', '错误码 20001：参数错误');
    if (!URL.canParse(back)) return refusalPage('飞书', '错误码 20029：重定向 URL 有误');
    if (query.get('scope')) return refusalPage('飞书', '错误码 20027：应用没有申请这些权限');
    const who = query.get('who');
    if (!who) return whoPage('飞书', question, [...school.people, STRANGER, CANCEL]);
    const answer = who === CANCEL.id ? 'error=access_denied' : `code=${codes.give({ who, back })}`;
    return { redirect: `${back}?${answer}&${new URLSearchParams({ state })}` };
  }

  const refuse = (code: number, msg: string, status = 400): Reply => ({ status, json: { code, msg } });

  function userToken({ body }: Question): Reply {
    const refuseCode = (code: number, error: string): Reply => ({
      status: 400,
      json: { code, error, error_description: error },
    });
    const sent = JSON.parse(body) as Record<string, string>;
    if (sent.client_id !== app.appId || sent.client_secret !== app.appSecret)
      return refuseCode(20002, 'invalid_client');
    const code = sent.grant_type === 'authorization_code' && codes.take(sent.code ?? '');
    if (!code) return refuseCode(20003, 'invalid_grant');
    if (code.back !== sent.redirect_uri) return refuseCode(20071, 'invalid_grant');
    if (troubles.has('此人不在应用的可用范围内')) return refuseCode(20010, 'access_denied');
    return {
      json: { code: 0, access_token: userTokens.give(code.who), expires_in: 7200, token_type: 'Bearer', scope: '' },
    };
  }

  function userInfo(who: string): Reply {
    const [worker, isOurs] = [school.people.find(({ id }) => id === who) ?? STRANGER, who !== STRANGER.id];
    const ids = { open_id: `ou_${who}`, union_id: `on_${who}`, tenant_key: isOurs ? app.tenantKey : '9c2b' };
    return { json: { code: 0, msg: 'success', data: { name: worker.name, avatar_url: '', ...ids } } };
  }

  /** One page, by the size and the mark of the question. */
  function paged(query: URLSearchParams, all: unknown[]): Reply {
    const [size, start] = [Number(query.get('page_size') ?? 10), Number(query.get('page_token') || 0)];
    if (!(size >= 1 && size <= MOST)) return refuse(40011, 'page size is invalid');
    if (!Number.isInteger(start)) return refuse(40012, 'page token is invalid');
    const end = start + size;
    const next = end < all.length ? { has_more: true, page_token: String(end) } : { has_more: false };
    const answer = { code: 0, msg: 'success', data: { ...next, items: all.slice(start, end) } };
    const breaksOff = troubles.has('读到一半断开') && query.get('department_id');
    return breaksOff ? { brokenOff: answer } : { json: answer };
  }

  /** A field without its right isn't there at all. */
  const memberOf = ({ id, name, title, staffNo, phone, email, departments }: Worker) => ({
    union_id: `on_${id}`,
    open_id: `ou_${id}`,
    ...(may('contact:user.base:readonly') && { name, avatar: { avatar_240: `https://example.com/${id}.png` } }),
    ...(may('contact:user.phone:readonly') && { mobile: `+86${phone}` }),
    ...(may('contact:user.email:readonly') && { email }),
    ...(may('contact:user.department:readonly') && {
      department_ids: departments.length > 0 ? departments.map((one) => `od-${one}`).sort() : [ROOT],
      orders: departments.map((one, place) => ({ department_id: `od-${one}`, is_primary_dept: place === 0 })).reverse(),
    }),
    ...(may('contact:user.employee:readonly') && {
      ...{ job_title: title, employee_no: staffNo },
      status: { is_resigned: left.has(id), is_frozen: false, is_activated: true },
    }),
  });

  function contacts({ path, query }: Question): Reply {
    if (troubles.has('调用过于频繁')) return refuse(99991400, 'request trigger frequency limit');
    if (!may('contact:contact.base:readonly'))
      return refuse(
        99991672,
        'Access denied. One of the following scopes is required: [contact:contact.base:readonly]',
      );
    const id = query.get('department_id') ?? ROOT;
    if (id === ROOT && troubles.has('通讯录权限范围不是全部成员')) return refuse(40004, 'no dept authority error', 403);
    if (query.get('department_id_type') !== 'open_department_id') return refuse(99992402, 'field validation failed');
    if (path === '/open-apis/contact/v3/departments/0/children') {
      const isShown = ({ parent }: { parent: string | null }) => query.get('fetch_child') === 'true' || parent === null;
      const rows = school.departments.filter(isShown).map(({ id, name, parent }, place) => ({
        open_department_id: `od-${id}`,
        ...(may('contact:department.base:readonly') && { name }),
        ...(may('contact:department.organize:readonly') && {
          ...{ parent_department_id: parent === null ? ROOT : `od-${parent}`, order: String(place * 100) },
        }),
        status: { is_deleted: false },
      }));
      return paged(query, rows);
    }
    if (query.get('user_id_type') !== 'union_id') return refuse(99992402, 'field validation failed');
    const isIn = ({ departments }: Worker) =>
      id === ROOT ? departments.length === 0 : departments.some((one) => `od-${one}` === id);
    return paged(query, school.people.filter(isIn).map(memberOf));
  }

  function api(question: Question): Reply {
    const { method, path, headers, body } = question;
    asked.push(path);
    const token = headers.authorization?.replace(/^Bearer /, '') ?? '';
    switch (`${method} ${path}`) {
      case 'POST /open-apis/authen/v2/oauth/token':
        return userToken(question);
      case 'GET /open-apis/authen/v1/user_info': {
        const who = userTokens.read(token);
        return who ? userInfo(who) : refuse(20005, 'The user access token passed is invalid');
      }
      case 'POST /open-apis/auth/v3/tenant_access_token/internal': {
        const sent = JSON.parse(body) as Record<string, unknown>;
        if (sent.app_id !== app.appId || sent.app_secret !== app.appSecret)
          return refuse(10014, 'app secret invalid', 200);
        return { json: { code: 0, msg: 'ok', tenant_access_token: appTokens.give(true), expire: 7200 } };
      }
      case 'GET /open-apis/contact/v3/departments/0/children':
      case 'GET /open-apis/contact/v3/users/find_by_department':
        return appTokens.read(token) ? contacts(question) : refuse(99991663, 'Invalid access token for authorization');
      default:
        return { status: 404, html: '404 page not found' };
    }
  }

  const trials = trialPage(
    '飞书',
    { tenant_key: app.tenantKey, 'App ID': app.appId, 'App Secret': app.appSecret },
    TROUBLES,
    troubles,
  );
  return {
    platforms: {
      'accounts.feishu.cn': (question: Question) =>
        (question.path === '/open-apis/authen/v1/authorize' ? signInPage : trials)(question),
      'open.feishu.cn': api,
    },
    app,
    school,
    /** Ids of those who have left, whom 飞书 may still list. */
    left,
    troubles,
    asked,
    endTokens: appTokens.endAll,
  };
}
