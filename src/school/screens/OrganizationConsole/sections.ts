export const CONSOLE_SECTIONS = [
  { value: 'overview', label: '总览' },
  { value: 'members', label: '成员' },
  { value: 'departments', label: '部门' },
  { value: 'classes', label: '班级' },
  { value: 'permissions', label: '权限' },
  { value: 'security', label: '安全' },
] as const;
export type ConsoleSection = (typeof CONSOLE_SECTIONS)[number]['value'];

/** The section that `?view=` names; the overview when it names none. */
export const sectionOf = (view: string | null): ConsoleSection =>
  CONSOLE_SECTIONS.find(({ value }) => value === view)?.value ?? 'overview';
