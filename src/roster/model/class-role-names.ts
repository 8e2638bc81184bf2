/** What a teacher is called in a class, the most trusted role first. */
export const CLASS_ROLE_NAMES = {
  HOMEROOM: '班主任',
  ORG_ADMIN: '管理员',
  SUBJECT: '任课教师',
  ASSISTANT: '协作教师',
  UNIT_MANAGE: '部门管理',
  UNIT_READ: '部门只读',
};
