/** The steps in which a teacher sets up the first class. */
export const onboardingSteps = [
  { id: 'classroom', title: '创建班级', description: '先建立一个可持续升级的班级档案。' },
  { id: 'roster', title: '导入名册', description: '选择导入学生名单的方式，稍后仍可补充。' },
  { id: 'teaching', title: '教学设置', description: '设置你当前负责的学科与学期。' },
] as const;

export const onboardingDefaults = {
  workspaceName: '我的教学工作区',
  workspaceType: 'personal',
  schoolName: '',
  className: '',
  enrollmentYear: '2026',
  rosterSource: 'template',
  subject: '',
  semester: '2026-2027 学年 第一学期',
};
