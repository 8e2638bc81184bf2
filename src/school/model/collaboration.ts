import type { StatusBadgeTone } from '#core/kit/StatusBadge.tsx';
import type { AccessLeft, CollaborationDuty, CollaborationMember, MemberPatch } from '../contract/collaboration.ts';
import type { SchoolCatalog } from '../contract.ts';

/** In the order in which they are chosen. */
export const dutyLabels: Record<CollaborationDuty, string> = {
  HOMEROOM: '班主任 / 主负责人',
  SUBJECT: '科任教师',
  ASSISTANT: '协作教师',
};

const states: Record<string, [label: string, tone: StatusBadgeTone]> = {
  ACTIVE: ['生效中', 'success'],
  ACCEPTED: ['已接受', 'success'],
  PENDING: ['待接受', 'info'],
  DECLINED: ['已拒绝', 'danger'],
  REVOKED: ['已撤回', 'muted'],
  EXPIRED: ['已过期', 'warning'],
};

/** Of members and invitations alike. */
export function collaborationState(status: string): { label: string; tone: StatusBadgeTone } {
  const [label, tone] = states[status] ?? [status, 'muted' as const];
  return { label, tone };
}

/** What is said once somebody was removed: by what she still opens the class, and where that ends. */
export function removalNotice(displayName: string, { subjects, units, isAdministrator }: AccessLeft): string {
  const left = [
    subjects.length > 0 && `${subjects.join('、')}的教学关系由学校管理员在“教学关系”中结束`,
    units.length > 0 && `${units.join('、')}的授权由学校管理员在“学校管理 → 角色与授权范围”中撤销`,
    isAdministrator && '学校管理员可以打开本校所有班级',
  ].filter(Boolean);
  if (left.length === 0) return '成员已移除，后续请求会立即失去该班级权限。';
  return `${displayName}已不是协作成员，但仍能打开这个班级：${left.join('；')}。`;
}

/** What the editor holds: nothing chosen is an empty text. */
export interface MemberDraft {
  duty: CollaborationDuty;
  subjectId: string;
  academicYearId: string;
  termId: string;
  validFrom: string;
  validUntil: string;
}

const inForce = <Entry extends { status: string }>(entries: Entry[]) =>
  entries.find(({ status }) => status === 'ACTIVE') ?? entries[0];

/** Who has no year and term yet is offered the present ones. */
export function memberDraft(
  member: CollaborationMember,
  catalog: SchoolCatalog | undefined,
  today: string,
): MemberDraft {
  const academicYearId = member.academicYearId ?? inForce(catalog?.academicYears ?? [])?.id ?? '';
  const terms = catalog?.terms.filter((term) => term.academicYearId === academicYearId) ?? [];
  return {
    duty: member.duty,
    subjectId: member.subjectId ?? '',
    academicYearId,
    termId: member.termId ?? inForce(terms)?.id ?? '',
    validFrom: member.validFrom ?? today,
    validUntil: member.validUntil ?? '',
  };
}

export function changeMemberDraft(draft: MemberDraft, change: Partial<MemberDraft>): MemberDraft {
  const next = { ...draft, ...change };
  if (next.duty !== 'SUBJECT') next.subjectId = '';
  if (change.academicYearId !== undefined) next.termId = '';
  return next;
}

/** Why it can't be saved, or null. The service judges the days. */
export function memberDraftError({ duty, subjectId, academicYearId, termId }: MemberDraft): string | null {
  if (duty === 'SUBJECT' && !subjectId) return '科任教师必须选择学科。';
  return !academicYearId === !termId ? null : '学年和学期需要同时选择。';
}

export const memberPatchOf = (draft: MemberDraft): MemberPatch => ({
  duty: draft.duty,
  subjectId: draft.subjectId || null,
  academicYearId: draft.academicYearId || null,
  termId: draft.termId || null,
  validFrom: draft.validFrom,
  validUntil: draft.validUntil || null,
});
