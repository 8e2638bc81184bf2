import { handOut } from './hand-out.ts';
import { refusalPage, trialPage, whoPage } from './pages.ts';
import type { Question, Reply } from './serve.ts';
import { newSchool, type Worker } from './work-platform.ts';

const TROUBLES = [
  '服务器 IP 不在企业可信IP中',
  '应用的可见范围不是全校',
  '调用过于频繁',
  '一直繁忙',
  '读到一半断开',
  '2022年6月前的应用',
] as const;

const ROOT = 1;

/** Signs in like anybody, but not as a member of this school. */
const OTHERS = [
  { id: 'ww9/guanlian', name: '关联企业的人' },
  { id: 'outside', name: '外部联系人' },
  { id: 'cancel', name: '取消' },
];

/** 企业微信, with one school, its app and another one whose secret reads the whole directory. */
export function wecomStandIn() {
  const app = { corpId: 'ww42', agentId: '1000002', secret: 'wecom-secret' };
  const directorySecret = 'wecom-directory-secret';
  const school = newSchool();
  /** Ids of those who have left, whom 企业微信 may still list. */
  const left = new Set<string>();
  const troubles = new Set<(typeof TROUBLES)[number]>();
  /** The paths that were asked, in order. */
  const asked: string[] = [];
  const codes = handOut<string>(300);
  const tokens = handOut<'signs in' | 'reads the directory'>(7200);

  function signInPage(question: Question): Reply {
    const { path, query, headers } = question;
    const [back, state] = [query.get('redirect_uri') ?? '', query.get('state') ?? ''];
    const isInProgram = path === '/connect/oauth2/authorize';
    if (isInProgram && !/wxwork/i.test(headers['user-agent'] ?? ''))
      return refusalPage('企业微信', '请在企业微信客户端打开链接');
    const kind = isInProgram ? [query.get('response_type'), query.get('scope')].join() : query.get('login_type');
    if (kind !== (isInProgram ? 'code,snsapi_base' : 'CorpApp')) return refusalPage('企业微信', '参数错误');
    if (query.get('appid') !== app.corpId) return refusalPage('企业微信', '错误码 40013：CorpID 不正确');
    if (query.get('agentid') !== app.agentId) return refusalPage('企业微信', '错误码 40056：AgentId 不正确');
    if (!URL.canParse(back))
      return refusalPage('企业微信', '错误码 50001：redirect_uri 与配置的授权完成回调域名不一致');
    if (!/^[a-zA-Z0-9]{0,128}$/.test(state)) return refusalPage('企业微信', 'state 参数错误');
    const who = query.get('who');
    if (!who) return whoPage('企业微信', question, [...school.people, ...OTHERS]);
    const code = who === 'cancel' ? '' : `code=${codes.give(who)}&`;
    return { redirect: `${back}?${code}state=${state}` };
  }

  /** Refuses with status 200. */
  const error = (errcode: number, errmsg: string): Reply => ({
    json: {
      errcode,
      errmsg: `${errmsg}, hint: [1798963200123456789], from ip: 203.0.113.7, more info at https://open.work.weixin.qq.com/devtool/query?e=${errcode}`,
    },
  });
  const ok = (content: object) => ({ errcode: 0, errmsg: 'ok', ...content });

  const userOf = ({ id, name, title, phone, email, departments }: Worker) => ({
    ...{ userid: id, name, position: title, status: left.has(id) ? 5 : 1, isleader: 0 },
    // By number, whichever is the main one.
    department: departments.length > 0 ? departments.map(Number).sort() : [ROOT],
    main_department: Number(departments[0] ?? ROOT),
    ...(troubles.has('2022年6月前的应用') && { mobile: phone, email, avatar: '' }),
  });

  /** Larger numbers stand first, and the answer has its own order. */
  const departments = () =>
    [
      ...school.departments.map(({ id, name, parent }, place) => ({
        ...{ id: Number(id), name, parentid: Number(parent ?? ROOT), order: 1000 - place },
      })),
      { id: ROOT, name: '青禾中学', parentid: 0, order: 0 },
    ].reverse();

  function personOf(code: string): Reply {
    const who = codes.take(code);
    if (!who) return error(40029, 'invalid code');
    if (who === 'outside') return { json: ok({ openid: 'oX1', external_userid: 'wm1' }) };
    return { json: ok({ userid: who }) };
  }

  function usersOf(id: number, asking: string): Reply {
    if (!departments().some((department) => department.id === id)) return error(60003, 'department not found');
    if (asking === 'signs in' && troubles.has('应用的可见范围不是全校'))
      return error(60011, 'no privilege to access/modify contact/party/agent');
    const userlist = school.people.map(userOf).filter(({ department }) => department.includes(id));
    return troubles.has('读到一半断开') && id !== ROOT ? { brokenOff: ok({ userlist }) } : { json: ok({ userlist }) };
  }

  function api({ method, path, query }: Question): Reply {
    asked.push(path);
    if (method !== 'GET') return error(43001, 'require GET method');
    if (troubles.has('一直繁忙')) return error(-1, 'system error');
    if (path === '/cgi-bin/gettoken') {
      const secret = query.get('corpsecret');
      if (query.get('corpid') !== app.corpId) return error(40013, 'invalid corpid');
      if (secret !== app.secret && secret !== directorySecret) return error(40001, 'invalid credential');
      const access_token = tokens.give(secret === app.secret ? 'signs in' : 'reads the directory');
      return { json: ok({ access_token, expires_in: 7200 }) };
    }
    const who = tokens.read(query.get('access_token') ?? '');
    if (!who) return error(40014, 'invalid access_token');
    if (troubles.has('服务器 IP 不在企业可信IP中')) return error(60020, 'not allow to access from your ip');
    if (troubles.has('调用过于频繁')) return error(45009, 'api freq out of limit');
    if (path === '/cgi-bin/auth/getuserinfo') return personOf(query.get('code') ?? '');
    if (path === '/cgi-bin/department/list') return { json: ok({ department: departments() }) };
    if (path === '/cgi-bin/user/list') return usersOf(Number(query.get('department_id')), who);
    return { status: 404, html: 'not found' };
  }

  const trials = trialPage(
    '企业微信',
    { CorpID: app.corpId, AgentId: app.agentId, Secret: app.secret, 另一个应用的Secret: directorySecret },
    TROUBLES,
    troubles,
  );
  return {
    platforms: {
      'login.work.weixin.qq.com': (question: Question) =>
        (question.path === '/wwlogin/sso/login' ? signInPage : trials)(question),
      // Where its own program signs in; the rest of this host is 微信's.
      'open.weixin.qq.com': signInPage,
      'qyapi.weixin.qq.com': api,
    },
    app,
    directorySecret,
    school,
    left,
    troubles,
    asked,
    endTokens: tokens.endAll,
  };
}
