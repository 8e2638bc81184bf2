/**
 * Holds the sample content for preview pages and the shapes it takes. Each entry of the table is
 * written in short form, as a search hint, an id prefix, three figures and a few tuples, and
 * `fixture` expands it into the full object once, when the module loads. The table is keyed by
 * route id, and a reader must allow for a route that has no entry. The texts are finished display
 * strings: nothing here parses or adds them up.
 */
type PreviewTone = 'success' | 'warning' | 'info' | 'muted';

/**
 * `title`, `meta` and `status` are the texts that `matchingRecords` searches; `id` and `tone` are
 * not, so a query for `warning` finds nothing unless a text contains that word.
 */
export type PreviewRecord = { id: string; title: string; meta: string; status: string; tone: PreviewTone };

/**
 * What one preview page needs. The arrays are readonly because the objects are built once and
 * shared by whoever reads the table.
 */
export type PreviewFixture = {
  searchPlaceholder: string;
  /**
   * Values are strings with their unit, so counts such as `8 组` and shares such as `93%` fit the
   * same field.
   */
  metrics: readonly { label: string; value: string }[];
  records: readonly PreviewRecord[];
};

/**
 * The first three places are all plain strings, so the compiler can't notice a title and a meta
 * text that have changed places. Only the tone is held to a fixed set of words.
 */
type SampleRecord = readonly [title: string, meta: string, status: string, tone: PreviewTone];

/**
 * Expands the short form. The three figures are told apart by position alone: current records,
 * those in progress, those waiting. They are given rather than counted from `records`;
 * `class.groups` says `8 组` and lists three groups as examples.
 */
function fixture(
  searchPlaceholder: string,
  idPrefix: string,
  [current, active, waiting]: readonly [string, string, string],
  records: readonly SampleRecord[],
): PreviewFixture {
  // Ids are the prefix and the position counted from one: the second record under `group` becomes
  // `group-2`. A record put in the middle therefore renumbers those after it. Ids stay distinct
  // across the table as long as each entry has a prefix of its own.
  return {
    searchPlaceholder,
    metrics: [
      { label: '当前记录', value: current },
      { label: '进行中', value: active },
      { label: '待处理', value: waiting },
    ],
    records: records.map(([title, meta, status, tone], index) => ({
      id: `${idPrefix}-${index + 1}`,
      title,
      meta,
      status,
      tone,
    })),
  };
}

/** Invented samples by route id. Only a demo build ever shows them. */
export const previewFixtures: Record<string, PreviewFixture> = {
  'class.groups': fixture(
    '搜索分组或学生',
    'group',
    ['8 组', '8 组', '2 项'],
    [
      ['第一小组', '6 人 · 第 1 至 2 排靠窗', '已编排', 'success'],
      ['第二小组', '6 人 · 第 1 至 2 排中间', '已编排', 'success'],
      ['第三小组', '5 人 · 第 3 排靠门', '待补组长', 'warning'],
    ],
  ),
  'growth.evaluate': fixture(
    '搜索学生或评价项',
    'evaluation',
    ['48 人', '12 人', '3 人'],
    [
      ['主动发言', '课堂表现 · 加 2 分', '常用', 'success'],
      ['帮助同学', '品德表现 · 加 3 分', '常用', 'success'],
      ['作业未交', '学习习惯 · 减 1 分', '待确认', 'warning'],
    ],
  ),
  'growth.portfolio': fixture(
    '搜索学生成长档案',
    'portfolio',
    ['48 份', '46 份', '2 份'],
    [
      ['学生甲的成长档案', '行为 12 条 · 作品 2 件', '已更新', 'success'],
      ['学生乙的成长档案', '行为 8 条 · 作品 1 件', '待补充', 'warning'],
    ],
  ),
  'growth.reports': fixture(
    '搜索报告或学生',
    'report',
    ['48 份', '0 份', '48 份'],
    [
      ['三月成长报告', '3 月 1 日至 3 月 31 日 · 全班', '待生成', 'warning'],
      ['期中成长报告', '2 月 17 日至 4 月 25 日 · 待选学生', '草稿', 'muted'],
      ['上学期成长报告', '9 月 1 日至 1 月 20 日 · 全班', '已归档', 'info'],
    ],
  ),
  'tasks.registrations': fixture(
    '搜索活动报名',
    'registration',
    ['3 项', '1 项', '9 人'],
    [
      ['春季研学报名', '已报名 39 人 · 周五截止', '报名中', 'info'],
      ['校园歌手报名', '已报名 6 人', '已截止', 'muted'],
    ],
  ),
  'tasks.collections': fixture(
    '搜索收集任务',
    'collection',
    ['5 项', '2 项', '11 份'],
    [
      ['校服尺码统计', '已提交 41 份 · 缺 7 份', '收集中', 'info'],
      ['假期去向登记', '已提交 44 份 · 缺 4 份', '待提醒', 'warning'],
    ],
  ),
  'tasks.review': fixture(
    '搜索任务或学生',
    'review',
    ['126 份', '32 份', '18 份'],
    [
      ['周练订正', '已交 45 份 · 已批 30 份', '批改中', 'info'],
      ['阅读摘抄', '已交 42 份 · 已批 42 份', '已完成', 'success'],
      ['实验报告', '已交 39 份 · 已批 0 份', '待批改', 'warning'],
    ],
  ),
  'projects.clubs': fixture(
    '搜索社团',
    'club',
    ['6 个', '5 个', '1 个'],
    [
      ['数学建模社', '14 人 · 每周四下午', '活动中', 'success'],
      ['合唱团', '22 人 · 每周二下午', '待定教室', 'warning'],
    ],
  ),
  'projects.all': fixture(
    '搜索项目',
    'project',
    ['12 个', '7 个', '4 项'],
    [
      ['校园植物地图', '5 名成员 · 3 件作品', '进行中', 'info'],
      ['班级图书角', '8 名成员 · 1 件作品', '进行中', 'info'],
      ['雨水花园', '6 名成员 · 方案待审', '待确认', 'warning'],
    ],
  ),
  'projects.logs': fixture(
    '搜索日志内容或作者',
    'log',
    ['36 条', '5 条', '2 条'],
    [
      ['第三次植物普查', '校园植物地图 · 周三', '已发布', 'success'],
      ['书目整理', '班级图书角 · 周四', '草稿', 'muted'],
    ],
  ),
  'projects.works': fixture(
    '搜索作品或项目',
    'work',
    ['18 件', '7 件', '3 件'],
    [
      ['植物图鉴', '校园植物地图 · 24 页', '已展示', 'success'],
      ['花园模型', '雨水花园 · 照片 6 张', '待审阅', 'warning'],
    ],
  ),
  'projects.competitions': fixture(
    '搜索竞赛',
    'competition',
    ['4 项', '2 项', '1 项'],
    [
      ['数学建模挑战', '3 支队伍 · 五月提交', '备赛中', 'info'],
      ['科技创新展', '2 件作品 · 周五截止', '待提交', 'warning'],
    ],
  ),
  'projects.outcomes': fixture(
    '搜索成果',
    'outcome',
    ['24 项', '6 项', '2 项'],
    [
      ['植物地图年度总结', '作品 3 件 · 日志 12 条', '已汇总', 'success'],
      ['图书角借阅小结', '作品 1 件 · 日志 5 条', '整理中', 'info'],
    ],
  ),
  'data.class': fixture(
    '搜索班级指标',
    'class-metric',
    ['48 人', '93%', '7 项'],
    [
      ['本周出勤率', '应到 240 人次 · 实到 223 人次', '正常', 'success'],
      ['作业按时率', '应交 192 份 · 按时 170 份', '需关注', 'warning'],
    ],
  ),
  'data.students': fixture(
    '搜索学生',
    'student',
    ['48 人', '41 人', '7 人'],
    [
      ['学生甲', '出勤正常 · 作业按时', '平稳', 'success'],
      ['学生乙', '本周迟到 2 次 · 缺交 1 份', '需关注', 'warning'],
    ],
  ),
  'tools.display': fixture(
    '搜索课堂工具',
    'display',
    ['4 项', '3 项', '1 项'],
    [
      ['随机点名', '按当前名册抽取', '可使用', 'success'],
      ['课堂计时', '倒计时与正计时', '可使用', 'success'],
      ['课堂反馈', '举手与答题', '待接入', 'muted'],
    ],
  ),
  'tools.transfer': fixture(
    '搜索课件',
    'courseware',
    ['12 个', '3 个', '1 个'],
    [
      ['一次函数复习.pptx', '8.4 MB · 今天上传', '可下载', 'success'],
      ['实验视频.mp4', '96 MB · 已传 60%', '上传中', 'info'],
      ['班会背景音乐.mp3', '5.2 MB · 明天到期', '即将过期', 'warning'],
    ],
  ),
  'tools.seating': fixture(
    '搜索座位或学生',
    'seat',
    ['48 座', '47 座', '1 座'],
    [
      ['第 1 排第 3 座', '学生甲 · 靠近讲台', '已安排', 'success'],
      ['第 4 排第 6 座', '靠窗', '空座', 'muted'],
      ['第 5 排第 2 座', '学生乙 · 申请调前', '待处理', 'warning'],
    ],
  ),
};
