import type { BusinessAccount, RoleContext } from '#core/account/accounts.ts';
import type { SchoolContext } from '#core/session/school-context.ts';
import { SAMPLE_ACCOUNT } from './use-current-account.ts';

/** One account as the account menu offers it. */
export type AccountOption = {
  id: string;
  kind: 'PERSONAL' | 'ORGANIZATION';
  name: string;
  displayName: string;
  avatarUrl: string | null;
  organizationName: string | null;
  roleLabel: string;
  timeZone: string;
  roles: readonly RoleContext[];
};

type RoleOption = { id: string; label: string };

const roleLabels = new Map([
  ['SYSTEM_ADMIN', '平台管理员'],
  ['ORG_ADMIN', '组织管理员'],
  ['TEACHER', '教师'],
  ['HOMEROOM_TEACHER', '班主任'],
  ['SUBJECT_TEACHER', '科任教师'],
  ['ASSISTANT_TEACHER', '协作教师'],
  ['DEPARTMENT_ADMIN', '部门管理员'],
  ['DEPARTMENT_VIEWER', '部门只读成员'],
]);

function roleLabel(role: string): string {
  return roleLabels.get(role) ?? '组织成员';
}

export function toAccountOption(account: BusinessAccount, selectedRoleId: string | null): AccountOption {
  const { id, kind, name, displayName, avatarUrl, timeZone, roles } = account;
  return {
    id,
    kind,
    name,
    displayName,
    avatarUrl,
    timeZone,
    roles,
    organizationName: account.organization?.name ?? null,
    roleLabel: kind === 'PERSONAL' ? '' : rolesOf(roles, selectedRoleId),
  };
}

/** The role in use, or all of them when none is. */
function rolesOf(roles: readonly RoleContext[], selectedRoleId: string | null): string {
  const selected = roles.find((role) => role.id === selectedRoleId);
  if (selected) return roleLabel(selected.role);
  return [...new Set(roles.map((role) => roleLabel(role.role)))].join(' · ') || '组织成员';
}

/** The roles between which the user may switch in a school's account. */
export function toRoleOptions(
  account: BusinessAccount | undefined,
  schoolContext: SchoolContext | undefined,
): RoleOption[] {
  if (account?.kind !== 'ORGANIZATION' || !schoolContext) return [];
  const held = new Set(account.roles.map((role) => role.id));
  const roles = schoolContext.roleContexts.filter((role) => held.has(role.id));
  return roles.map(({ id, role, className, subjectName, organizationUnitName }) => {
    // Who leads two classes, or looks after two departments, tells the roles apart by them.
    const isAlone = roles.filter((other) => other.role === role).length === 1;
    return {
      id,
      label: [roleLabel(role), ...(isAlone ? [] : [organizationUnitName, className, subjectName])]
        .filter(Boolean)
        .join(' · '),
    };
  });
}

/** What guests and demo builds see in place of accounts. */
export const previewAccountOptions: readonly AccountOption[] = [
  {
    ...SAMPLE_ACCOUNT,
    displayName: '示例老师',
    avatarUrl: null,
    organizationName: null,
    roleLabel: '',
    timeZone: 'Asia/Shanghai',
    roles: [],
  },
  {
    id: 'preview-organization',
    kind: 'ORGANIZATION',
    name: '示例实验学校',
    displayName: '示例老师',
    avatarUrl: null,
    organizationName: '示例实验学校',
    roleLabel: '组织管理员 · 班主任',
    timeZone: 'Asia/Shanghai',
    roles: [],
  },
];
