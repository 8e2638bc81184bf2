/*
 * Gathers what a switch to an account needs before anything is selected: first the school context,
 * then the role, then the classes read under that role. It stores nothing itself, so a failed or
 * outdated read leaves the current selection alone.
 */
import type { BusinessAccount } from '#core/account/accounts.ts';
import { type ClassRecord, listWorkspaceClasses } from '#core/classes/workspace-classes.ts';
import { pickFirstClass } from '#core/request/request-context.ts';
import { getSchoolFoundationContext, type SchoolContext } from './school-context.ts';

export interface AccountContext {
  schoolContext?: SchoolContext;
  roleContextId: string | null;
  classes: ClassRecord[];
  classContextId: string | null;
}

/** Reads role, classes and class of an account that may not be selected yet. Nothing once `isCurrent` says no. */
export async function resolveAccountContext(
  account: BusinessAccount,
  storedRoleId: string | null,
  isCurrent: () => boolean,
): Promise<AccountContext | undefined> {
  const isSchool = account.kind === 'ORGANIZATION';
  const schoolContext = isSchool
    ? await getSchoolFoundationContext({ accountId: account.id, roleContextId: null })
    : undefined;
  // Asked after each read and before its result is judged, so an outdated read ends quietly
  // instead of throwing.
  if (!isCurrent()) return undefined;
  if (isSchool && !schoolContext) throw new Error('暂时无法读取目标组织账号的授权范围');

  const roleContextId = pickRole(account, storedRoleId, schoolContext);
  const list = await listWorkspaceClasses(undefined, { accountId: account.id, roleContextId });
  if (!isCurrent()) return undefined;
  if (list.kind !== 'ready') throw new Error(list.message || '暂时无法读取目标账号的班级');

  const classContextId = pickFirstClass(list.classes.map((item) => item.id));
  return { schoolContext, roleContextId, classes: list.classes, classContextId };
}

/**
 * The stored role wins if the account still holds it, then the school's default, then the first
 * role. With roles A and B, a stored C and the default B, it picks B; without any roles, null.
 */
function pickRole(account: BusinessAccount, storedRoleId: string | null, school?: SchoolContext): string | null {
  const holds = (roleId: string | null) => account.roles.some((role) => role.id === roleId);
  if (holds(storedRoleId)) return storedRoleId;
  const schoolRole = school?.roleContexts.find((role) => role.id === school.defaultRoleContextId);
  if (schoolRole && holds(schoolRole.id)) return schoolRole.id;
  return account.roles[0]?.id ?? null;
}
