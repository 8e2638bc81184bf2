import type { StudentRecord } from '#roster/contract.ts';

/** What a confirmation on the phone opens. Used as it arrives. */
export interface StudentPrivateDetail {
  extendedInfo?: Record<string, unknown>;
  health?: Record<string, unknown>;
  nationalStudentId?: string | null;
  guardianName?: string | null;
  guardianRelation?: string | null;
  guardianPhone?: string | null;
}

/** With the version that the student's record had on the page then: a later one knows better. */
export interface UnlockedDetail extends StudentPrivateDetail {
  recordVersion: number;
}

const DETAIL_LABELS = {
  ethnicity: '民族',
  nativePlace: '籍贯',
  politicalStatus: '政治面貌',
  homeAddress: '家庭住址',
  enrollmentYear: '入学年份',
  educationStage: '学段',
  admissionType: '入学方式',
  familyStatus: '家庭状况',
  idCardNumber: '身份证号',
  notes: '备注说明',
};

const HEALTH_LABELS = {
  heightCm: '身高（cm）',
  weightKg: '体重（kg）',
  vision: '视力',
  medicationManagement: '是否需要药物管理',
  allergies: '过敏史',
  pastIllnesses: '既往病史',
  specialConstitution: '特殊体质',
};

export interface DetailRow {
  label: string;
  /** null: locked, or nothing entered. */
  text: string | null;
}

const textOf = (value: unknown): string | null =>
  (typeof value === 'boolean' ? (value ? '是' : '否') : String(value ?? '')) || null;

export const detailRows = (
  student: Pick<StudentRecord, 'extendedInfo'>,
  detail: StudentPrivateDetail | null,
): DetailRow[] =>
  Object.entries(DETAIL_LABELS).map(([field, label]) => ({
    label,
    text: textOf(detail?.extendedInfo?.[field]) ?? textOf(student.extendedInfo[field]),
  }));

export const healthRows = (detail: StudentPrivateDetail | null): DetailRow[] =>
  Object.entries(HEALTH_LABELS).map(([field, label]) => ({ label, text: textOf(detail?.health?.[field]) }));
