/*
 * Summarises the current organization, with the number of duties and capabilities in the session,
 * and links to the pages for managing them.
 */
import { isDemoBuild } from '#core/request/transport.ts';
import { useSession } from '#core/session/session.ts';
import { SettingsSection } from '../SettingsSection.tsx';
import { PageLink } from './PageLink.tsx';

/**
 * Fixed figures for the demo build, which uses them instead of the session.
 */
const PREVIEW = { name: '开发预览组织', duties: 3, capabilities: 6 };

export function OrganizationPermissionsSection() {
  const { schoolContext } = useSession();
  // An empty name is replaced as well as a missing one, while the counts fall back to 0 when there
  // is no context or no capabilities list.
  const { name, duties, capabilities } = isDemoBuild
    ? PREVIEW
    : {
        name: schoolContext?.organization.name || '当前组织',
        duties: schoolContext?.roleContexts.length ?? 0,
        capabilities: schoolContext?.capabilities?.length ?? 0,
      };
  return (
    <SettingsSection title="组织权限" description={`${name} · 当前 ${duties} 项职责 / ${capabilities} 项服务端能力`}>
      <div className="flex flex-wrap gap-x-4 gap-y-2">
        <PageLink to="/school/overview">学校管理</PageLink>
        <PageLink to="/school/access/roles">查看我的权限</PageLink>
      </div>
      <p className="mt-3 text-ink-3 text-note">
        组织成员增删与角色分配（RoleBinding）的管理界面尚在接入，本期先通过「组织管理」维护部门、班级范围与组织单元授权。
      </p>
    </SettingsSection>
  );
}
