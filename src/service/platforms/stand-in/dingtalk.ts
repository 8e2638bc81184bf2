import { handOut } from './hand-out.ts';
import { refusalPage, trialPage, whoPage } from './pages.ts';
import type { Question, Reply } from './serve.ts';
import { newSchool, type Worker } from './work-platform.ts';

const RIGHTS = {
  'Contact.User.Read': '通讯录个人信息读权限',
  qyapi_get_department_list: '通讯录部门信息读权限',
  qyapi_get_department_member: '通讯录部门成员读权限',
} as const;
type Right = keyof typeof RIGHTS;

const TROUBLES = [
  '本月调用次数已用完',
  '读到一半断开',
  '一直繁忙',
  '看不到手机号和邮箱',
  '通讯录权限范围不是全校',
  ...(Object.keys(RIGHTS) as Right[]).map((right) => `没有权限 ${right}` as const),
] as const;

const ROOT = '1';
const MOST_MEMBERS = 100;

/** Signs in like anybody, but not for this school. */
const OTHERS = [
  { id: 'stranger', name: '别的组织的人', corpId: 'dingother' },
  { id: 'nobody', name: '没有选择组织的人', corpId: undefined },
  { id: 'visitor', name: '访客', corpId: 'ding42' },
];

/** 钉钉, with one school and its app. */
export function dingtalkStandIn() {
  const app = { corpId: 'ding42', clientId: 'dingk1', clientSecret: 'ding-secret' };
  const school = newSchool();
  const troubles = new Set<(typeof TROUBLES)[number]>();
  /** The paths that were asked, in order. */
  const asked: string[] = [];
  const codes = handOut<{ who: string; namesCorp: boolean }>(300);
  const userTokens = handOut<string>(7200);
  const appTokens = handOut<true>(7200);

  function signInPage(question: Question): Reply {
    const { query } = question;
    const [scopes, back] = [query.get('scope')?.split(' ') ?? [], query.get('redirect_uri') ?? ''];
    if (query.get('client_id') !== app.clientId) return refusalPage('钉钉', '应用不存在');
    if (query.get('response_type') !== 'code' || !scopes.includes('openid')) return refusalPage('钉钉', '参数错误');
    if (!URL.canParse(back)) return refusalPage('钉钉', '回调地址不在安全设置的重定向 URL 中');
    const who = query.get('who');
    if (!who) return whoPage('钉钉', question, [...school.people, ...OTHERS]);
    const state = query.get('state') ?? '';
    const authCode = codes.give({ who, namesCorp: scopes.includes('corpid') });
    return { redirect: `${back}?${new URLSearchParams({ authCode, state })}` };
  }

  const refuse = (status: number, code: string, message: string): Reply => ({
    status,
    json: { code, message, requestid: 'R-1' },
  });

  function api({ method, path, headers, body }: Question): Reply {
    asked.push(path);
    if (method === 'GET' && path === '/v1.0/contact/users/me') {
      const who = userTokens.read(String(headers['x-acs-dingtalk-access-token']));
      if (!who) return refuse(401, 'InvalidAuthentication', '不合法的access_token');
      if (troubles.has('本月调用次数已用完'))
        return refuse(403, 'Forbidden.AccessDenied.ApiCountLimitForOrg', 'api count limit for org');
      if (troubles.has('没有权限 Contact.User.Read'))
        return refuse(
          403,
          'Forbidden.AccessDenied.AccessTokenPermissionDenied',
          '应用尚未开通所需的权限：[Contact.User.Read]',
        );
      const { name } = [...school.people, ...OTHERS].find(({ id }) => id === who) ?? {};
      return { json: { nick: `${name}的昵称`, unionId: `z${who}`, openId: `o${who}`, visitor: who === 'visitor' } };
    }
    if (method !== 'POST' || !headers['content-type']?.startsWith('application/json'))
      return refuse(404, 'InvalidAction.NotFound', 'Specified api is not found');
    const sent = JSON.parse(body) as Record<string, unknown>;
    if (path === '/v1.0/oauth2/userAccessToken') {
      if (sent.clientId !== app.clientId || sent.clientSecret !== app.clientSecret)
        return refuse(400, 'invalidClientIdOrSecret', '无效的clientId或者clientSecret');
      const code = sent.grantType === 'authorization_code' && codes.take(String(sent.code));
      if (!code) return refuse(400, 'invalidParameter.authCode.notFound', '不存在的authCode');
      const { who, namesCorp } = code;
      const corpId = namesCorp ? (OTHERS.find(({ id }) => id === who) ?? app).corpId : undefined;
      return { json: { accessToken: userTokens.give(who), refreshToken: 'R1', expireIn: 7200, corpId } };
    }
    if (path === `/v1.0/oauth2/${app.corpId}/token`) {
      if (
        sent.grant_type !== 'client_credentials' ||
        sent.client_id !== app.clientId ||
        sent.client_secret !== app.clientSecret
      )
        return refuse(400, 'invalidClientIdOrSecret', '无效的clientId或者clientSecret');
      return { json: { access_token: appTokens.give(true), expires_in: 7200 } };
    }
    return refuse(400, 'invalidParameter.corpId', '不合法的corpId');
  }

  /** Refuses with status 200. */
  const error = (errcode: number, errmsg: string, more = {}): Reply => ({ json: { errcode, errmsg, ...more } });
  const lacks = (right: Right) =>
    troubles.has(`没有权限 ${right}`) &&
    error(88, 'ding talk error', { sub_code: '60011', sub_msg: `应用尚未开通所需的权限：[${right}]` });

  const memberOf = ({ id, name, title, staffNo, phone, email, departments }: Worker) => ({
    userid: `staff-${id}`,
    unionid: `z${id}`,
    ...{ name, title, job_number: staffNo, active: true, avatar: '' },
    ...(!troubles.has('看不到手机号和邮箱') && { mobile: phone, email }),
    dept_id_list: (departments.length > 0 ? departments : [ROOT]).map(Number),
  });

  function oapi({ method, path, query, body }: Question): Reply {
    asked.push(path);
    if (troubles.has('一直繁忙')) return error(-1, '系统繁忙');
    if (!appTokens.read(query.get('access_token') ?? '')) return error(40014, '不合法的access_token');
    if (troubles.has('本月调用次数已用完')) return error(90020, '当前组织本月的接口调用次数已用完');
    if (method !== 'POST') return error(43002, '需要POST请求');
    const sent = JSON.parse(body) as { dept_id?: number; cursor?: number; size?: number };
    const id = String(sent.dept_id);
    if (id === ROOT && troubles.has('通讯录权限范围不是全校')) return error(50004, '请求的部门id不在授权范围内');
    if (id !== ROOT && !school.departments.some((department) => department.id === id))
      return error(60003, '部门不存在');
    if (path === '/topapi/v2/department/listsub') {
      const below = school.departments.filter(({ parent }) => (parent ?? ROOT) === id);
      const result = below.map((one) => ({ dept_id: Number(one.id), name: one.name, parent_id: Number(id) }));
      return lacks('qyapi_get_department_list') || { json: { errcode: 0, errmsg: 'ok', result } };
    }
    if (path === '/topapi/v2/user/list') {
      const { cursor = -1, size = 0 } = sent;
      if (cursor < 0 || size < 1 || size > MOST_MEMBERS) return error(40035, '不合法的参数');
      const all = school.people.map(memberOf).filter(({ dept_id_list }) => dept_id_list.includes(Number(id)));
      const end = cursor + size;
      // The last page names a next one, too.
      const result = { has_more: end < all.length, next_cursor: end, list: all.slice(cursor, end) };
      const answer = { errcode: 0, errmsg: 'ok', result };
      if (troubles.has('读到一半断开') && id !== ROOT) return { brokenOff: answer };
      return lacks('qyapi_get_department_member') || { json: answer };
    }
    return error(22, '不合法的请求路径');
  }

  const trials = trialPage(
    '钉钉',
    { CorpId: app.corpId, 'Client ID': app.clientId, 'Client Secret': app.clientSecret },
    TROUBLES,
    troubles,
  );
  return {
    platforms: {
      'login.dingtalk.com': (question: Question) => (question.path === '/oauth2/auth' ? signInPage : trials)(question),
      'api.dingtalk.com': api,
      'oapi.dingtalk.com': oapi,
    },
    app,
    school,
    troubles,
    asked,
    endTokens: appTokens.endAll,
  };
}
