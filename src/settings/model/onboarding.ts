import { validateClassName, validateEnrollmentYear } from '#core/kit/form-validation.ts';
import { currentAcademicTerm } from '#grades/model/academic-term.ts';

/** The steps in which a teacher sets up the first class. */
export const onboardingSteps = [
  { id: 'classroom', title: '创建班级', description: '先建立一个可持续升级的班级档案。' },
  { id: 'roster', title: '导入名册', description: '选择导入学生名单的方式，稍后仍可补充。' },
  { id: 'teaching', title: '教学设置', description: '设置你当前负责的学科与学期。' },
] as const;
export type OnboardingStep = (typeof onboardingSteps)[number]['id'];

export const rosterSources = [
  { value: 'template', label: '文本导入' },
  { value: 'manual', label: '逐个录入' },
  { value: 'later', label: '暂不导入' },
] as const;
export type RosterSource = (typeof rosterSources)[number]['value'];

/** With which the wizard begins on a day. Classes for September are made from July on. */
export function newOnboardingDraft(today = new Date()) {
  const { academicYear, termName } = currentAcademicTerm(today);
  const isBeforeJuly = today.getMonth() < 6;
  return {
    className: '',
    enrollmentYear: String(today.getFullYear() - Number(isBeforeJuly)),
    rosterSource: 'template' as RosterSource,
    subject: '',
    semester: `${academicYear} 学年 ${termName}`,
  };
}
export type OnboardingDraft = ReturnType<typeof newOnboardingDraft>;

export function validateOnboardingField(field: string, text: string): string | undefined {
  if (field === 'className') return validateClassName(text);
  if (field === 'enrollmentYear') return validateEnrollmentYear(text);
  if (field === 'subject') return text ? undefined : '请至少选择一门任教学科。';
}
