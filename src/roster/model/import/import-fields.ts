import { IMPORT_FIELDS, type ImportField } from '../../contract/student-import.ts';

export const IMPORT_FIELD_LABELS: Record<ImportField, string> = {
  studentNo: '学号',
  fullName: '姓名',
  gender: '性别',
  academicGroup: '成绩分组',
  residencyType: '学生住宿类型',
  dormitory: '宿舍号',
  classPositions: '班级职务',
};

/** What schools call the columns; the first ones are the surest. */
export const IMPORT_FIELD_SYNONYMS: Record<ImportField, readonly string[]> = {
  studentNo: [
    '学号',
    '学生学号',
    '校内学号',
    '学籍号',
    '学生编号',
    '考生号',
    '准考证号',
    '考号',
    '编号',
    'studentno',
    'studentid',
    'student_no',
    'id',
  ],
  fullName: ['姓名', '名字', '学生姓名', '名称', 'name'],
  gender: ['性别', 'gender'],
  academicGroup: ['成绩分组', '分组', '组别', 'academicgroup'],
  residencyType: [
    '学生住宿类型',
    '住宿类型',
    '住宿',
    '住校类型',
    '寄宿/走读',
    '寄宿',
    'boardingstatus',
    'residencytype',
  ],
  dormitory: ['宿舍号', '寝室号', '房间号', '宿舍', 'dormitory'],
  classPositions: ['班级职务', '职务', '职位', 'classpositions', 'classposition'],
};

/** What stands for the number of a student where a class list has none. */
export const RUNNING_NUMBER = '序号';

/** The columns of text without a header line. */
export const STUDENT_DEFAULT_COLUMNS = IMPORT_FIELDS.map((field) => IMPORT_FIELD_LABELS[field]);
export const DORMITORY_DEFAULT_COLUMNS = ['姓名', '宿舍号'];
