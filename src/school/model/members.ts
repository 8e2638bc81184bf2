import type { OrganizationMember } from '../contract/members.ts';

export const isAdmin = ({ roleCodes }: Pick<OrganizationMember, 'roleCodes'>) =>
  roleCodes.includes('organization_admin');

/** Those whose name or id holds the text, in any case. */
export function membersMatching(members: readonly OrganizationMember[], search: string): readonly OrganizationMember[] {
  const wanted = search.trim().toLowerCase();
  if (!wanted) return members;
  return members.filter(({ fullName, userId }) =>
    [fullName ?? '', userId].some((text) => text.toLowerCase().includes(wanted)),
  );
}
