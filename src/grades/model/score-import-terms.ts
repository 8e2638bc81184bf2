/** What a score sheet can tell, in the order in which columns are looked for, with the labels of the choices. */
export const SCORE_IMPORT_FIELD_LABELS = {
  studentNo: '学号 / 考号',
  name: '姓名',
  className: '班级（可选）',
  score: '成绩',
  absent: '缺考标识（可选）',
};
export type ScoreImportField = keyof typeof SCORE_IMPORT_FIELD_LABELS;

/** The headers that each field is recognised by. Student numbers have a finder of their own. */
export const SCORE_HEADER_ALIASES: Record<ScoreImportField, readonly string[]> = {
  studentNo: [],
  name: ['姓名', '学生姓名', '学生名字', '名字', 'name', 'studentname'],
  className: ['班级', '行政班', '行政班级', '班级名称', '所在班级', 'classname', 'class_name'],
  score: ['分数', '成绩', '得分', '总分', '卷面分', '原始分', 'score', 'rawscore'],
  absent: ['缺考', '缺考标识', '是否缺考', '考试状态', '状态', 'absent', 'status'],
};

/** What may follow the subject in the header of its score column. */
export const SCORE_COLUMN_SUFFIXES: readonly string[] = ['成绩', '分数', '总分', '得分', '卷面分', '原始分'];

// Cells are compared in lower case, after NFKC.

export const ABSENT_SCORE_WORDS: ReadonlySet<string> = new Set(['缺考', '缺席', 'absent']);
export const EXEMPT_SCORE_WORDS: ReadonlySet<string> = new Set(['免考', '免试', 'exempt']);
export const ABSENT_FLAG_VALUES: ReadonlySet<string> = new Set([
  '1',
  '是',
  '有',
  '缺考',
  '缺席',
  'true',
  'yes',
  'y',
  'absent',
]);

/** Why the service refuses a row. */
const SCORE_ROW_ERROR_TEXTS = {
  FULL_NAME_REQUIRED: '缺少姓名',
  CLASS_NAME_REQUIRED: '缺少班级',
  SCORE_STATUS_INVALID: '成绩状态无效',
  RAW_SCORE_INVALID: '分数无效或超过考试满分',
  COMPONENT_SUM_MISMATCH: '总分与客观/主观分之和不一致',
  NON_PRESENT_SCORE_FORBIDDEN: '非正常状态不能填写分数',
  IDENTIFIERS_INVALID: '学生标识格式无效',
  IDENTIFIER_INVALID: '学生标识无效',
  IDENTIFIER_CONFLICT: '学生标识匹配到多个学生',
  IDENTIFIER_REQUIRED: '至少需要一个学生标识',
  EXAM_SCORE_ALREADY_EXISTS: '该学生已有此考试成绩',
  ITEMS_INVALID: '题目明细格式无效',
  ITEM_RESULT_INVALID: '题目得分无效',
  ITEM_SUM_MISMATCH: '题目得分之和与总分不一致',
  DUPLICATE_STUDENT_IN_BATCH: '本批次中学生重复',
  CLASS_ID_REQUIRED: '缺少班级标识',
  CLASS_ID_INVALID: '班级标识无效',
  CLASS_ID_NOT_FOUND: '班级不存在或已不可用',
  CLASS_INACTIVE: '班级已归档',
  CLASS_ORGANIZATION_MISMATCH: '班级不属于当前学校',
  CLASS_WRITE_SCOPE_UNAVAILABLE: '当前账号没有该班级的导入权限',
};
export type ScoreRowErrorCode = keyof typeof SCORE_ROW_ERROR_TEXTS;

/** What the service wrote in words passes through. */
export function describeScoreRowError(entry: string): string {
  const code = entry.trim();
  return Object.hasOwn(SCORE_ROW_ERROR_TEXTS, code) ? SCORE_ROW_ERROR_TEXTS[code as ScoreRowErrorCode] : code;
}

const isOverFullScoreError = (error: string) => /^分数超过考试满分\s/.test(error.trim());

export const hasOnlyOverFullScoreErrors = ({ errors }: { errors: readonly string[] }) =>
  errors.length > 0 && errors.every(isOverFullScoreError);
