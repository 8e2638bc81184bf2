import type { Gender, ResidencyType } from '../../contract/student-import.ts';

type Cell = string | number | null | undefined;

const WHITE_SPACE = /[\s\u200b]+/g;
const SCIENTIFIC = /^(\d+)(?:\.(\d+))?e(\+?)(\d+)$/i;
/** With more digits, a number in scientific notation has already lost its last ones. */
const MOST_EXACT_DIGITS = 11;

/** 1.2E+3 is 1200. Anything that is not surely a whole number stays as it is: 3E12 may be a room. */
function expandScientific(text: string): string {
  const [, whole = '', decimals = '', plus, exponentText] = SCIENTIFIC.exec(text) ?? [];
  const exponent = Number(exponentText);
  const isNumber = Boolean(decimals || plus) && decimals.length <= exponent;
  if (!isNumber || whole.length + exponent > MOST_EXACT_DIGITS) return text;
  return whole + decimals + '0'.repeat(exponent - decimals.length);
}

export function normalizeStudentNo(value: Cell): string | null {
  const text = String(value ?? '')
    .normalize('NFKC')
    .replace(WHITE_SPACE, '');
  if (!text) return null;
  const whole = expandScientific(text).replace(/\.0$/, '');
  return /^\d+$/.test(whole) ? whole.replace(/^0+(?=\d)/, '') : whole;
}

/** A number that a spreadsheet showed as 2.02601E+11: which student it was, nobody can tell any more. */
export function hasLostDigits(studentNo: string): boolean {
  return /^\d+(\.\d+e\+?|e\+)\d+$/i.test(studentNo);
}

export function normalizeStudentName(value: Cell): string | null {
  return (
    String(value ?? '')
      .normalize('NFKC')
      .replace(WHITE_SPACE, '') || null
  );
}

/** 学籍号 and 20250503 are one child's in the whole school; numbers that run from 1 repeat in every class. */
export const isSchoolNumber = (studentNo: Cell): boolean => (normalizeStudentNo(studentNo)?.length ?? 0) >= 8;

/** For finding out whether two names are the same: one list writes the dot of 阿卜杜·热西提 in another way than the next. */
export const comparedStudentName = (name: Cell): string =>
  (normalizeStudentName(name) ?? '').replace(/[·•‧・∙⋅.]/g, '·').toLowerCase();

/** A number, a stroke or 男 in the place of a name comes from another column. */
export function isName(text: string): boolean {
  return /\p{L}/u.test(text) && !/^(男|女|性别)$/.test(text);
}

/** 平均分, 年级均分 and 应考 */
const FIGURE =
  /^(年级|[全本]?班级?|全?校)?(平均|均分|最[高低]|满分|及格|合格|优秀|优良|良好|低分|标准差|方差|中位数|总分|[应实参缺]考|[应实]到)/;

/**
 * Below a list stand its figures, as 90-100 beside 12人 or 应考 beside 实考, and lines to sign on: nobody is made of such
 * a row. Without a number it is judged by its name.
 */
export function mayBeStudent(studentNo: Cell, fullName: Cell): boolean {
  const number = normalizeStudentNo(studentNo);
  const name = normalizeStudentName(fullName) ?? '';
  return (number === null || /\d/.test(number)) && isName(name) && !/^\d|\d人$|:$/.test(name) && !FIGURE.test(name);
}

function normalizeChoiceText(value: Cell): string | null {
  const text = String(value ?? '')
    .normalize('NFKC')
    .replace(/[\u00a0\u200b]/g, ' ')
    .trim();
  return text ? text.toLowerCase() : null;
}

const GENDERS = new Map<string, Gender>([
  ...['男', '男生', 'm', 'male', '♂', '1', '是'].map((word) => [word, 'MALE'] as const),
  ...['女', '女生', 'f', 'female', '♀', '0', '2', '否'].map((word) => [word, 'FEMALE'] as const),
]);

export function normalizeGender(value: Cell): Gender | null {
  const text = normalizeChoiceText(value);
  if (!text) return null;
  const known = GENDERS.get(text);
  if (known) return known;
  if (/女|female/.test(text)) return 'FEMALE';
  return /男|male/.test(text) ? 'MALE' : 'UNKNOWN';
}

const RESIDENCY_TYPES = new Map<string, ResidencyType>([
  ...['寄宿', '住校', '住宿', 'boarding', '内宿', '内宿生', '寄宿生', '住校生', '住宿生'].map(
    (word) => [word, 'BOARDING'] as const,
  ),
  ...['走读', 'day', '走读生', '外宿生'].map((word) => [word, 'DAY'] as const),
  ...['半走读', '半寄宿', 'half_day', 'halfday'].map((word) => [word, 'HALF_DAY'] as const),
]);

export function normalizeResidencyType(value: Cell): ResidencyType | null {
  return RESIDENCY_TYPES.get(normalizeChoiceText(value) ?? '') ?? null;
}
