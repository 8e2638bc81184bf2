import type { RoleContext } from '#core/account/accounts.ts';
import { isRecord } from '#core/is-record.ts';
import { type ContextScope, fetchInScope, readJson } from '#core/request/transport.ts';

/** What the user may do in a school, as the service says it. */
export interface SchoolContext {
  organization: { id: string; name: string; slug?: string | null };
  roleContexts: readonly SchoolRole[];
  defaultRoleContextId: string | null;
  capabilities?: readonly string[];
  activeAcademicYear?: { name: string } | null;
  activeTerm?: { name: string } | null;
}

export interface SchoolRole extends RoleContext {
  className?: string | null;
  subjectName?: string | null;
  organizationUnitName?: string | null;
}

function isSchoolContext(data: unknown): data is SchoolContext {
  return (
    isRecord(data) &&
    isRecord(data.organization) &&
    Array.isArray(data.roleContexts) &&
    (data.defaultRoleContextId === null || typeof data.defaultRoleContextId === 'string')
  );
}

/** The school context of the selection, or of an account that is being tried. Nothing when it can't be read. */
export async function getSchoolFoundationContext(scope?: ContextScope): Promise<SchoolContext | undefined> {
  try {
    const response = await fetchInScope('/api/kelvo/v2/school-foundation/context', scope);
    const body = await readJson(response);
    const isAnswer = response.ok && isRecord(body) && body.ok === true && isSchoolContext(body.data);
    return isAnswer ? (body.data as SchoolContext) : undefined;
  } catch {
    return undefined;
  }
}
