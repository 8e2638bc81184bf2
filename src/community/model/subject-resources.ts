/**
 * Holds the school subjects, the fixed catalogue of teaching resources and the functions that read
 * both. The subject names feed the type that catalogue entries must use, so a misspelt subject
 * fails to compile. Favourites are kept as bare resource ids and checked against the catalogue
 * when they are read.
 */
export const resourceSubjects = [
  { name: '语文', note: '朗读与积累' },
  { name: '英语', note: '听说与词汇' },
  { name: '数学', note: '计算与思维' },
  { name: '地理', note: '地图与空间' },
  { name: '物理', note: '实验与规律' },
  { name: '化学', note: '实验与元素' },
  { name: '生物', note: '观察与分类' },
  { name: '历史', note: '时间与人物' },
  { name: '道法', note: '议题与表达' },
] as const;
/**
 * Derived from the list above, so a subject added there is at once allowed here.
 */
export type ResourceSubject = (typeof resourceSubjects)[number]['name'];

export interface SubjectResource {
  /**
   * Must be unique and stay stable: stored favourites refer to it, and a renamed id drops out of
   * them when they are read.
   */
  id: string;
  subjects: readonly ResourceSubject[];
  title: string;
  description: string;
  tags: readonly string[];
  /** What its button says. */
  action: string;
  /**
   * Either true or left out; false is not a permitted value.
   */
  isFeatured?: true;
}

/**
 * Computed from the subjects, so resources for all of them also cover one that is added later.
 */
const ALL = resourceSubjects.map(({ name }) => name);
/**
 * Without `as const` these would widen to plain strings and no longer fit the type of `subjects`.
 */
const SCIENCES = ['物理', '化学', '生物'] as const;

/**
 * Order matters: resourcesOf filters without sorting, so entries appear for a subject as they
 * stand here.
 */
const catalogue: readonly SubjectResource[] = [
  {
    id: 'resource-pack',
    subjects: ALL,
    title: '备课资源包',
    description: '教案、课件、素材和习题按课次放在一起，打开就能继续整理。',
    tags: ['全学科', '教案', '课件'],
    action: '整理资源',
    isFeatured: true,
  },
  {
    id: 'quick-check',
    subjects: ALL,
    title: '课堂小测',
    description: '用 3–5 道题快速确认理解，结果可接到班级作业和动态。',
    tags: ['全学科', '习题', '可发布'],
    action: '创建小测',
  },
  {
    id: 'after-class',
    subjects: ALL,
    title: '课后巩固',
    description: '从课堂重点生成一份轻量作业或打卡，学生完成后可追踪。',
    tags: ['全学科', '作业', '打卡'],
    action: '创建任务',
  },
  {
    id: 'reading',
    subjects: ['语文', '英语'],
    title: '早读打卡',
    description: '把篇目、时长和班级一次设好，学生完成后自动留下记录。',
    tags: ['语文', '英语', '可发布'],
    action: '设置打卡',
    isFeatured: true,
  },
  {
    id: 'map-puzzle',
    subjects: ['地理'],
    title: '地图拼图',
    description: '点击区域卡片完成中国区域认知，适合课前热身和复习。',
    tags: ['地理', '互动练习', '可投屏'],
    action: '开始拼图',
    isFeatured: true,
  },
  {
    id: 'mental-math',
    subjects: ['数学'],
    title: '口算速练',
    description: '按年级和难度生成一组短练习，课堂结束即可查看完成情况。',
    tags: ['数学', '3 分钟', '课堂练习'],
    action: '试用资源',
  },
  {
    id: 'vocabulary',
    subjects: ['英语'],
    title: '词汇闪卡',
    description: '词义、例句和跟读提示放在一张卡上，支持快速抽卡复习。',
    tags: ['英语', '词汇', '跟读'],
    action: '试用资源',
  },
  {
    id: 'lab-safety',
    subjects: SCIENCES,
    title: '实验安全清单',
    description: '课前勾选器材、操作和收尾事项，减少实验课遗漏。',
    tags: [...SCIENCES, '安全'],
    action: '打开清单',
  },
  {
    id: 'concept-card',
    subjects: SCIENCES,
    title: '概念卡片',
    description: '把公式、单位、现象和易错点压缩成一页，适合投屏讲解。',
    tags: [...SCIENCES, '讲解'],
    action: '创建卡片',
  },
  {
    id: 'timeline',
    subjects: ['历史', '道法'],
    title: '时间线与观点卡',
    description: '将关键事件或议题观点排成可讨论的课堂素材。',
    tags: ['历史', '道法', '讨论'],
    action: '开始编辑',
  },
];

export const resourcesOf = (subject: ResourceSubject) => catalogue.filter(({ subjects }) => subjects.includes(subject));

/** Favourites as the browser keeps them; whatever is not in the catalogue is dropped. */
export function readFavourites(stored: unknown): string[] {
  // Anything but an array gives an empty list. Stored order and duplicates are kept: ['reading',
  // 'gone', 'quick-check'] becomes ['reading', 'quick-check'].
  return Array.isArray(stored) ? stored.filter((id) => catalogue.some((resource) => resource.id === id)) : [];
}

/**
 * Returns a new array in both cases and leaves the given one untouched. Removing takes out every
 * occurrence of the id; adding does not look it up in the catalogue.
 */
export const withFavouriteToggled = (favourites: readonly string[], id: string): string[] =>
  favourites.includes(id) ? favourites.filter((other) => other !== id) : [...favourites, id];
