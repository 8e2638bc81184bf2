/*
 * Shows the signed-in user's roles, with the one in force and a few counts above them. The roles
 * come from the session's school context, or from fixed samples in a demo build, and nothing is
 * fetched or changed here. One piece of state chooses between the role table and a note on linking
 * parents; the figures stay the same in both views.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Figure, FigureGrid } from '#core/kit/FigureGrid.tsx';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Sheet, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { Table } from '#core/kit/Table.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import type { SchoolRole } from '#core/session/school-context.ts';
import { useSession } from '#core/session/session.ts';
import { accessRoleLabels, roleScopeLabel, roleSourceLabel } from '../../model/role-texts.ts';

/**
 * `as const` keeps the values literal; the type of the view state is derived from them, so a view
 * added here widens that type too.
 */
const VIEWS = [
  { value: 'roles', label: '角色与授权' },
  { value: 'family', label: '家长与学生关联' },
] as const;

/**
 * Fields that are alike in all the samples; each sample adds its own id, role and scope.
 */
const ofPreview = { organizationId: 'preview', scopeId: 'preview' };
const previewRoles: readonly SchoolRole[] = [
  { ...ofPreview, id: 'admin', role: 'ORG_ADMIN', scopeType: 'ORGANIZATION', source: 'ROLE_BINDING' },
  {
    ...ofPreview,
    id: 'homeroom',
    role: 'HOMEROOM_TEACHER',
    scopeType: 'CLASS',
    source: 'ROLE_BINDING',
    className: '2026级 7班',
  },
  {
    ...ofPreview,
    id: 'subject',
    role: 'SUBJECT_TEACHER',
    scopeType: 'CLASS',
    source: 'TEACHING_ASSIGNMENT',
    className: '2026级 7班',
    subjectName: '数学',
  },
];

/**
 * A role without a label shows its raw code instead of an empty cell.
 */
const labelOf = ({ role }: SchoolRole) => accessRoleLabels[role] ?? role;

/** Which roles the school has given the user, over what, and where they come from. Everything was read at the start. */
export default function AccessControl() {
  const { schoolContext } = useSession();
  const [view, setView] = useState<(typeof VIEWS)[number]['value']>('roles');
  // A demo build ignores the roles of the session. Elsewhere an account without a school context
  // gets an empty list, so the code below needs no null check.
  const roles = isDemoBuild ? previewRoles : (schoolContext?.roleContexts ?? []);
  // The default role counts only if it is in the list; otherwise the first one stands in. With an
  // empty list this is undefined, and the figure then says 个人账号.
  const current = roles.find(({ id }) => id === schoolContext?.defaultRoleContextId) ?? roles[0];
  // `||` rather than `??`, so that an empty name falls back as well as a missing school context.
  const organizationName = isDemoBuild ? '青禾实验学校' : schoolContext?.organization.name || '尚未加入组织';
  // The header's button switches back to the role table, so it has a visible effect only from the
  // family view.
  const header = (
    <PageHeader
      kicker="角色与授权"
      title="权限"
      description="身份保持稳定，职责与访问范围由上级授权；页面不在本地推断权限。"
      actions={
        <Button variant="secondary" onClick={() => setView('roles')}>
          查看授权
        </Button>
      }
    />
  );
  return (
    <PageShell header={header}>
      {isDemoBuild ? (
        <p className="text-small max-md:px-4">
          开发预览：以下角色关系为模拟数据，生产页面只展示当前登录账户的服务端授权。
        </p>
      ) : null}
      <FigureGrid columns={3}>
        <Figure
          label="当前角色上下文"
          value={<span className="text-lead">{current ? labelOf(current) : '个人账号'}</span>}
        >
          {organizationName} · {current ? roleScopeLabel(current) : '个人账号'}
        </Figure>
        <Figure label="有效职责关系" value={`${roles.length} 项`}>
          可在账号管理中切换账号
        </Figure>
        <Figure label="当前服务端能力" value={`${isDemoBuild ? 6 : (schoolContext?.capabilities?.length ?? 0)} 项`}>
          每次请求仍由 API 重新校验
        </Figure>
      </FigureGrid>
      <Segmented
        options={VIEWS}
        value={view}
        onChange={setView}
        ariaLabel="权限视图"
        className="self-start max-md:mx-4"
      />
      {view === 'roles' ? (
        <RoleTable roles={roles} />
      ) : (
        <StatusPanel
          tone="success"
          title="家长关联已启用"
          description="请进入学生档案签发邀请码、设置考勤/成绩/成长可见范围，并查看或撤销已生效的家长绑定。"
        />
      )}
    </PageShell>
  );
}

/**
 * On narrow screens only the role and state columns remain, and scope and source move under the
 * role's name. A column's heading and its cells need the same hiding class, or the table would
 * shift. The ability and state cells hold fixed text that doesn't depend on the role.
 */
function RoleTable({ roles }: { roles: readonly SchoolRole[] }) {
  // With no roles the headings remain and a sentence below them explains the empty table.
  return (
    <Sheet>
      <Table>
        <thead>
          <tr>
            <th>职责 / 角色</th>
            <th className="max-md:hidden">授权范围</th>
            <th className="max-md:hidden">授权来源</th>
            <th className="max-md:hidden">能力数量</th>
            <th>状态</th>
          </tr>
        </thead>
        <tbody>
          {roles.map((role) => (
            <tr key={role.id}>
              <th scope="row">
                {labelOf(role)}
                <span className="block font-normal text-ink-3 text-note md:hidden">
                  {roleScopeLabel(role)} · {roleSourceLabel(role)}
                </span>
              </th>
              <td className="max-md:hidden">{roleScopeLabel(role)}</td>
              <td className="max-md:hidden">{roleSourceLabel(role)}</td>
              <td className="max-md:hidden">按当前上下文校验</td>
              <td>
                <StatusBadge tone="success">有效</StatusBadge>
              </td>
            </tr>
          ))}
        </tbody>
      </Table>
      {roles.length === 0 ? <SheetPart className="text-small">当前账户还没有可展示的组织角色关系。</SheetPart> : null}
    </Sheet>
  );
}
