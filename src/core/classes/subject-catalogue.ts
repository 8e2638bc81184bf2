export interface Subject {
  /** `id` and `version` are only there for subjects that a school has stored, not for the default ones. */
  id?: string;
  code: string;
  name: string;
  shortName: string | null;
  version?: number;
}

/** The code of the refusal to delete a subject that somebody has a duty for. */
export const SUBJECT_IN_USE = 'SUBJECT_IN_USE';

// biome-ignore format: a table, one row a line
export const defaultSubjectCatalog: readonly Subject[] = [
  { code: 'YUWEN', name: '语文', shortName: '语' },
  { code: 'SHUXUE', name: '数学', shortName: '数' },
  { code: 'YINGYU', name: '英语', shortName: '英' },
  { code: 'WULI', name: '物理', shortName: '物' },
  { code: 'HUAXUE', name: '化学', shortName: '化' },
  { code: 'SHENGWU', name: '生物', shortName: '生' },
  { code: 'DAOFA', name: '道德与法治', shortName: '道法' },
  { code: 'LISHI', name: '历史', shortName: '史' },
  { code: 'DILI', name: '地理', shortName: '地' },
  { code: 'TIYU', name: '体育', shortName: '体' },
  { code: 'YINYUE', name: '音乐', shortName: '音' },
  { code: 'MEISHU', name: '美术', shortName: '美' },
  { code: 'KEXUE', name: '科学', shortName: '科' },
  { code: 'XINXI', name: '信息', shortName: '信' },
  { code: 'ZONGHE', name: '综合', shortName: '综' },
  { code: 'BANHUI', name: '班会', shortName: '班' },
];

export const defaultSubjectNames: readonly string[] = defaultSubjectCatalog.map(({ name }) => name);
