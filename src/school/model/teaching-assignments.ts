import type { StatusBadgeTone } from '#core/kit/StatusBadge.tsx';
import type { NewTeachingAssignment, TeacherProfile, TeachingAssignment, TeachingDuty } from '../contract/teaching.ts';
import { LONGEST_REASON, SHORTEST_REASON } from '../contract/units.ts';
import type { FoundationClass, SchoolCatalog } from '../contract.ts';

export const teachingDutyLabels: Record<TeachingDuty, string> = {
  HOMEROOM: '班主任',
  SUBJECT: '科任教师',
  ASSISTANT: '协作教师',
};

export const assignmentStates: Record<TeachingAssignment['status'], { label: string; tone: StatusBadgeTone }> = {
  PLANNED: { label: '待生效', tone: 'warning' },
  ACTIVE: { label: '进行中', tone: 'success' },
  ENDED: { label: '已结束', tone: 'muted' },
  REVOKED: { label: '已撤销', tone: 'danger' },
};

const presentOf = <Entry extends { id: string; status: string }>(entries: Entry[]) =>
  (entries.find(({ status }) => status === 'ACTIVE') ?? entries[0])?.id ?? '';

/** The chosen term, while the catalogue has it; else the present one. */
export const shownTermId = (terms: SchoolCatalog['terms'], chosenId: string): string =>
  terms.some(({ id }) => id === chosenId) ? chosenId : presentOf(terms);

/** Homeroom teachers stand in every term, and whoever teaches now in the present one: a relation may outlast its own. */
export function assignmentsOfTerm(
  assignments: TeachingAssignment[],
  terms: SchoolCatalog['terms'],
  termId: string,
): TeachingAssignment[] {
  if (!termId) return assignments;
  const isPresent = terms.some(({ id, status }) => id === termId && status === 'ACTIVE');
  return assignments.filter(
    (one) => one.termId === termId || one.duty === 'HOMEROOM' || (isPresent && one.status === 'ACTIVE'),
  );
}

export type AssignmentDraft = Required<NewTeachingAssignment>;

/** Its empty fields are those that nobody has chosen yet. */
export const emptyAssignment: AssignmentDraft = {
  teacherProfileId: '',
  classId: '',
  academicYearId: '',
  termId: '',
  subjectId: '',
  duty: 'SUBJECT',
  startsOn: '',
  endsOn: '',
  reason: '组织教学安排',
};

/**
 * What nobody has chosen yet is the first there is, or the present one. A relation begins today, and with its term where
 * that is still to come: it opens the class from its first day on.
 */
export function withDefaults(
  draft: AssignmentDraft,
  { profiles, classes, catalog }: { profiles: TeacherProfile[]; classes: FoundationClass[]; catalog: SchoolCatalog },
  today: string,
): AssignmentDraft {
  const termId = draft.termId || presentOf(catalog.terms);
  const termStart = catalog.terms.find(({ id }) => id === termId)?.startsOn ?? '';
  return {
    ...draft,
    teacherProfileId: draft.teacherProfileId || (profiles[0]?.id ?? ''),
    classId: draft.classId || (classes[0]?.id ?? ''),
    academicYearId: draft.academicYearId || presentOf(catalog.academicYears),
    termId,
    subjectId: draft.subjectId || (catalog.subjects[0]?.id ?? ''),
    startsOn: draft.startsOn || (termStart > today ? termStart : today),
  };
}

/** A term goes with its year: who chooses one of them has chosen both. */
export function withTerm(
  draft: AssignmentDraft,
  terms: SchoolCatalog['terms'],
  chosen: { termId: string } | { academicYearId: string },
): AssignmentDraft {
  const ofYear = (yearId: string) => terms.filter(({ academicYearId }) => academicYearId === yearId);
  if ('academicYearId' in chosen) return { ...draft, ...chosen, termId: presentOf(ofYear(chosen.academicYearId)) };
  const academicYearId = terms.find(({ id }) => id === chosen.termId)?.academicYearId ?? draft.academicYearId;
  return { ...draft, ...chosen, academicYearId };
}

/** Why it can't be sent, or what is sent. */
export function readAssignmentDraft(draft: AssignmentDraft): { error: string } | { assignment: NewTeachingAssignment } {
  const { endsOn, ...needed } = draft;
  const reason = draft.reason.trim();
  if (Object.values(needed).some((value) => !value) || reason.length < SHORTEST_REASON) {
    return { error: '请完整填写教师、班级、学年、学期、学科和变更原因。' };
  }
  if (reason.length > LONGEST_REASON) return { error: `变更原因不得超过 ${LONGEST_REASON} 个字符。` };
  return { assignment: { ...needed, ...(endsOn && { endsOn }), reason } };
}
