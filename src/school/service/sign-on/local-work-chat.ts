import { eq, ne, sql } from 'drizzle-orm';
import { pgTable, text } from 'drizzle-orm/pg-core';
import { z } from 'zod';
import type { Db } from '#service/database/db.ts';
import type { Api } from '#service/endpoint.ts';
import { fail } from '#service/fail.ts';
import { escapeHtml, htmlPage } from '#service/html-page.ts';
import { demandThisMachine, seemsOnThisMachine } from '#service/this-machine.ts';
import { ssoProviders } from './tables.ts';
import { codeOf, PlatformFailure, type PulledDirectory, type WorkChat } from './work-chat.ts';

const localWorkChats = pgTable('local_work_chats', {
  issuer: text('issuer').primaryKey(),
  departments: text('departments').notNull(),
  members: text('members').notNull(),
});

/** Whether a provider's people and sign-ins come from here. */
export const hasStandIn = sql<boolean>`exists (
  select from ${localWorkChats} where ${localWorkChats.issuer} = ${ssoProviders.issuerUrl})`;

type Written = Omit<typeof localWorkChats.$inferSelect, 'issuer'>;

/** A platform breaks off now and then: this line does it here. */
const BREAKS_OFF = '中断';

/** What its page proposes for a school that it has not seen yet. */
const SAMPLE: Written = {
  departments: '1,校长办公室\n2,教务处\n3,德育处\n4,总务处\n5,信息中心,2',
  members: [
    'linxiaoyu,林晓雨,班主任,T001,linxiaoyu@qinghe.example,13910000001,3 2',
    'zhoumingyuan,周明远,数学教师,T002,zhoumingyuan@qinghe.example,13910000002,2',
    'fangyanqiu,方砚秋,校长,T003,fangyanqiu@qinghe.example,13910000003,1',
    'zhaolei,赵磊,教务主任,T004,zhaolei@qinghe.example,13910000004,2',
    'zhengfang,郑芳,德育主任,T005,zhengfang@qinghe.example,13910000005,3',
    'shenruolin,沈若琳,语文教师,T006,shenruolin@qinghe.example,13910000006,2',
    'xuzhiheng,许志恒,数学教师,T007,xuzhiheng@qinghe.example,13910000007,2 5',
    'heyue,何悦,英语教师,T008,heyue@qinghe.example,13910000008,2',
    'luojianping,罗建平,物理教师,T009,luojianping@qinghe.example,13910000009,2',
    'tangsimin,唐思敏,历史教师,T010,tangsimin@qinghe.example,13910000010,2 3',
    'fengli,冯立,体育教师,T011,fengli@qinghe.example,13910000011,2',
    'sunyue,孙悦,数学教师,T012,sunyue@qinghe.example,13910000012,2',
    'gaoyaning,高雅宁,信息技术教师,T013,gaoyaning@qinghe.example,13910000013,5',
    'wupeng,吴鹏,总务主任,T014,wupeng@qinghe.example,13910000014,4',
  ].join('\n'),
};

/** What somebody on this machine has written down for a school: only that one gets the people of a stand-in. */
async function written(db: Db, issuer: string): Promise<Written | undefined> {
  const [kept] = await db.select().from(localWorkChats).where(eq(localWorkChats.issuer, issuer));
  return kept;
}

/** Saved empty, it stands in no longer. */
export async function writeLocalWorkChat(db: Db, issuer: string, directory = SAMPLE) {
  if (!directory.departments.trim() && !directory.members.trim())
    return db.delete(localWorkChats).where(eq(localWorkChats.issuer, issuer));
  return db
    .insert(localWorkChats)
    .values({ issuer, ...directory })
    .onConflictDoUpdate({ target: localWorkChats.issuer, set: directory });
}

const linesOf = (table: string) =>
  table
    .split('\n')
    .map((line) => line.split(/[\t,，]/).map((cell) => cell.trim()))
    .filter((cells) => cells.some(Boolean));

function directoryOf({ departments, members }: Written): PulledDirectory {
  const lines = linesOf(members);
  if (lines.some(([id]) => id === BREAKS_OFF)) throw new PlatformFailure('CONNECTION_LOST');
  return {
    departments: linesOf(departments).map(([id = '', name = '', parentId], sortOrder) => ({
      id,
      name,
      parentId: parentId || null,
      sortOrder,
    })),
    members: lines.map(
      ([id = '', name = '', title = null, staffNo = null, email = null, phone = null, units = '']) => ({
        ...{ id, name, title, staffNo, email, phone },
        avatarUrl: null,
        departmentIds: units.split(' ').filter(Boolean),
      }),
    ),
  };
}

/**
 * Stands in for the platform of a school whose directory somebody has written down on this machine. Its codes are the
 * people's ids: whoever opens its page picks anyone.
 */
export async function localWorkChat(db: Db, issuer: string): Promise<WorkChat | undefined> {
  const directory = await written(db, issuer);
  return (
    directory && {
      authorizeUrl(_tenant, state, request) {
        if (!seemsOnThisMachine(request))
          fail(409, 'STAND_IN', '这所学校的统一登录正在用模拟平台试用，只能在服务器本机上打开，请用其他方式登录');
        return `/dev/work-chat?${new URLSearchParams({ issuer, state })}`;
      },
      async subjectOfAnswer(_tenant, answer, request) {
        demandThisMachine(request);
        return codeOf(answer);
      },
      readDirectory: async () => directoryOf(directory),
    }
  );
}

const CALLBACK = '/api/kelvo/v1/school-sso/callback';
const Query = z.object({ issuer: z.string().max(500).default(''), state: z.string().max(100).default('') });

export function localWorkChatPages(api: Api) {
  api.get('/dev/work-chat', { access: 'public', raw: true, query: Query }, async ({ db, query, reply }) => {
    reply.type('text/html');
    if (!query.issuer) return htmlPage('模拟企业平台', await schoolList(db));
    const directory = await written(db, query.issuer);
    const signIn = directory && query.state ? signInForm(directory, query.state) : '';
    const state = directory
      ? '这所学校的登录和同步现在走这个模拟平台；两栏都清空后保存，就改走真正的平台。'
      : '这所学校的登录和同步现在走真正的平台；保存下面的通讯录后，改走这个模拟平台。';
    return htmlPage('模拟企业平台', `${signIn}<h2>通讯录</h2><p>${state}</p>${directoryForm(directory ?? SAMPLE)}`);
  });

  const options = { access: 'public', raw: true, query: Query, body: z.instanceof(FormData) } as const;
  api.post('/dev/work-chat', options, async ({ db, query, body, request, reply }) => {
    const directory = { departments: String(body.get('departments')), members: String(body.get('members')) };
    await writeLocalWorkChat(db, query.issuer, directory);
    return reply.redirect(request.url, 303);
  });
}

async function schoolList(db: Db) {
  const sources = await db
    .selectDistinct({ name: ssoProviders.name, issuer: ssoProviders.issuerUrl })
    .from(ssoProviders)
    .where(ne(ssoProviders.providerKind, 'OIDC'));
  const links = sources.map(
    ({ name, issuer }) =>
      `<li><a href="?${escapeHtml(String(new URLSearchParams({ issuer })))}">${escapeHtml(`${name} ${issuer}`)}</a></li>`,
  );
  return links.length > 0 ? `<ul>${links.join('')}</ul>` : '<p>还没有学校添加企业微信、钉钉或飞书认证源。</p>';
}

function signInForm({ members }: Written, state: string) {
  const options = [...linesOf(members), ['stranger', '不在通讯录中的人']].map(
    ([id = '', name = '']) => `<option value="${escapeHtml(id)}">${escapeHtml(name)}</option>`,
  );
  return `<form action="${CALLBACK}">
    <input type="hidden" name="state" value="${escapeHtml(state)}">
    <label>谁在登录<select name="code">${options.join('')}</select></label>
    <button>确认登录</button>
  </form>`;
}

const directoryForm = ({ departments, members }: Written) =>
  `<form method="post" enctype="multipart/form-data">
    <label>部门：编号，名称，上级编号
      <textarea name="departments" rows="8">${escapeHtml(departments)}</textarea></label>
    <label>成员：编号，姓名，职务，工号，邮箱，手机号，部门编号（主部门在前，用空格分开）。只写“${BREAKS_OFF}”的一行让读取在中途断开。
      <textarea name="members" rows="16" wrap="off">${escapeHtml(members)}</textarea></label>
    <button>保存通讯录</button>
  </form>`;
