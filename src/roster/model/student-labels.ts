/*
 * Turns the codes of a student row into the words and tones that a screen shows. One table of
 * options serves both ways: labels are looked up in it, and the option that fits a student's
 * present state is found in it. Whether a student attends is settled first, by the status and then
 * by the enrollment; the residency counts only for those who attend.
 */
import type { CockpitStudentRow } from '../contract/roster-overview.ts';

type LabelTone = 'success' | 'warning' | 'muted';
type StudentState = Pick<CockpitStudentRow, 'status' | 'enrollmentStatus'>;

export interface SchoolTypeOption {
  key: string;
  label: string;
  enrollmentStatus: 'ATTENDING' | 'LONG_LEAVE' | 'SUSPENDED';
  residencyType: 'DAY' | 'BOARDING' | 'HALF_DAY' | null;
}

export const SCHOOL_TYPE_OPTIONS: SchoolTypeOption[] = [
  { key: 'DAY', label: '走读生', enrollmentStatus: 'ATTENDING', residencyType: 'DAY' },
  { key: 'BOARDING', label: '内宿生', enrollmentStatus: 'ATTENDING', residencyType: 'BOARDING' },
  { key: 'HALF_DAY', label: '半走读', enrollmentStatus: 'ATTENDING', residencyType: 'HALF_DAY' },
  { key: 'LONG_LEAVE', label: '长期请假', enrollmentStatus: 'LONG_LEAVE', residencyType: null },
  { key: 'SUSPENDED', label: '休学', enrollmentStatus: 'SUSPENDED', residencyType: null },
];

export function residencyLabel(residencyType: string | null | undefined): string {
  // Without the check for an empty `residencyType`, null would match the first option that has
  // none and read 长期请假. Null and unknown codes give the dash.
  return (
    SCHOOL_TYPE_OPTIONS.find((option) => option.residencyType && option.residencyType === residencyType)?.label ?? '—'
  );
}

export function studentStatusLabel({ status, enrollmentStatus }: StudentState): {
  label: string;
  tone: LabelTone;
  isAttending: boolean;
} {
  // The order decides: an ARCHIVED student on LONG_LEAVE reads 已归档, not 长期请假. Whatever passes all
  // four checks counts as attending.
  if (status === 'ARCHIVED') return { label: '已归档', tone: 'muted', isAttending: false };
  if (status === 'PROVISIONAL') return { label: '待确认', tone: 'warning', isAttending: false };
  if (enrollmentStatus === 'LONG_LEAVE') return { label: '长期请假', tone: 'warning', isAttending: false };
  if (enrollmentStatus === 'SUSPENDED') return { label: '休学', tone: 'muted', isAttending: false };
  return { label: '在校', tone: 'success', isAttending: true };
}

/** Where an attending student lives, or else why the student does not attend. */
export function schoolTypeLabel(student: StudentState & Pick<CockpitStudentRow, 'residencyType'>) {
  const { label, tone, isAttending } = studentStatusLabel(student);
  if (!isAttending) return { label, tone };
  const residency = residencyLabel(student.residencyType);
  // Compares with the fallback text of `residencyLabel`, so the two dashes must stay alike. An
  // attending student without a known residency is shown muted instead of in the success tone.
  return { label: residency, tone: residency === '—' ? 'muted' : tone };
}

export function schoolTypeOptionOf({
  enrollmentStatus,
  residencyType,
}: Pick<CockpitStudentRow, 'enrollmentStatus' | 'residencyType'>): SchoolTypeOption | undefined {
  // Outside ATTENDING the residency is ignored: LONG_LEAVE with BOARDING still finds the
  // LONG_LEAVE option. ATTENDING with a null residency finds nothing and gives undefined.
  return SCHOOL_TYPE_OPTIONS.find(
    (option) =>
      option.enrollmentStatus === enrollmentStatus &&
      (enrollmentStatus !== 'ATTENDING' || option.residencyType === residencyType),
  );
}

export const GENDER_OPTIONS = [
  { value: 'MALE', label: '男', symbol: '♂' },
  { value: 'FEMALE', label: '女', symbol: '♀' },
  { value: 'UNKNOWN', label: '未填写', symbol: '' },
] as const;

export type GenderValue = (typeof GENDER_OPTIONS)[number]['value'];

/** The symbol of a gender, given as a code or as a word. */
export function genderMark(gender: string | null | undefined) {
  // Returns the whole option, the same one for MALE and 男. UNKNOWN has an empty symbol and is
  // passed over, so it gives undefined, as null does.
  return GENDER_OPTIONS.find(({ value, label, symbol }) => symbol && (gender === value || gender === label));
}
