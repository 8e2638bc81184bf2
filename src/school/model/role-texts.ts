import type { SchoolRole } from '#core/session/school-context.ts';

export const accessRoleLabels: Record<string, string> = {
  SYSTEM_ADMIN: '平台管理员',
  ORG_ADMIN: '组织管理员',
  TEACHER: '教师',
  HOMEROOM_TEACHER: '班主任',
  SUBJECT_TEACHER: '科任教师',
  ASSISTANT_TEACHER: '协作教师',
  DEPARTMENT_ADMIN: '部门管理责任',
  DEPARTMENT_VIEWER: '部门只读访问',
};

/** The department, or class and subject, that a role is for; empty for one that is for all of a school. */
export const placeOfRole = ({ organizationUnitName, className, subjectName }: SchoolRole): string =>
  organizationUnitName || [className, subjectName].filter(Boolean).join(' · ');

export const roleScopeLabel = (role: SchoolRole): string =>
  placeOfRole(role) || (role.scopeType === 'ORGANIZATION' ? '全组织范围' : '授权班级范围');

const sourceLabels: Record<string, string> = {
  TEACHING_ASSIGNMENT: '教学任务',
  ORGANIZATION_UNIT_AUTHORIZATION: '组织单元授权',
};
export const roleSourceLabel = ({ source }: Pick<SchoolRole, 'source'>): string =>
  sourceLabels[source] ?? '上级角色绑定';
