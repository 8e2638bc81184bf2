/**
 * Judges the text of form fields and reduces phone numbers to their digits. A validator returns a
 * message to show, or undefined when the text will do; it never hands back the trimmed or stripped
 * text it has judged. The name-like fields share lengthMessage, while the phone checks and the two
 * exported digit helpers all rest on allDigits.
 */
const phonePattern = /^1[3-9]\d{9}$/;
export const emailPattern = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;
const smsCodePattern = /^\d{6}$/;
const enrollmentYearPattern = /^20\d{2}$/;

// Lengths in UTF-16 code units: one for each Chinese character.
const passwordLength = { min: 8, max: 128 };
const classNameLength = { min: 1, max: 20 };
const studentNoLength = { min: 1, max: 100 };
const personNameLength = { min: 1, max: 191 };
const subjectNameLength = { min: 1, max: 100 };

/** What is wrong with a field's text, or nothing. */
export type Validator = (text: string) => string | undefined;

export const validatePhone: Validator = (text) =>
  phonePattern.test(allDigits(text)) ? undefined : '请输入正确的手机号。';

/**
 * Lower-casing comes first, so STU20240301 passes by its prefix alone. The phone test drops all
 * but digits, which lets 手机 138 0013 8000 through.
 */
export const validateIdentifier: Validator = (text) => {
  const identifier = text.trim().toLowerCase();
  if (!identifier) return '请输入手机号或邮箱。';
  const known =
    identifier.startsWith('stu') || emailPattern.test(identifier) || phonePattern.test(allDigits(identifier));
  return known ? undefined : '请输入正确的手机号或邮箱。';
};

/**
 * Spaces count here, as nothing is trimmed: seven of them are too short, not empty.
 */
export const validatePassword: Validator = (text) => {
  if (!text) return '请输入密码。';
  if (text.length < passwordLength.min) return `密码至少 ${passwordLength.min} 位。`;
  if (text.length > passwordLength.max) return `密码不能超过 ${passwordLength.max} 位。`;
};

export const validateSmsCode: Validator = (text) =>
  smsCodePattern.test(text.trim()) ? undefined : '请输入 6 位验证码。';

/**
 * Length is judged first, and `??` goes on to the control characters only when it is fine. A tab
 * at either end is trimmed away and does no harm; one in the middle is refused.
 */
export const validateClassName: Validator = (text) =>
  lengthMessage('班级名称', text, classNameLength) ??
  (hasControlCharacter(text.trim()) ? '班级名称不得包含控制字符。' : undefined);

export const validateEnrollmentYear: Validator = (text) =>
  enrollmentYearPattern.test(text.trim()) ? undefined : '请输入四位入学年份。';

export const validateStudentNo: Validator = (text) => lengthMessage('学号', text, studentNoLength);
export const validatePersonName: Validator = (text) => lengthMessage('姓名', text, personNameLength);
export const validateSubjectName: Validator = (text) => lengthMessage('学科名称', text, subjectNameLength);

function lengthMessage(what: string, text: string, { min, max }: { min: number; max: number }): string | undefined {
  const { length } = text.trim();
  return length < min || length > max ? `${what}长度应为 ${min} 至 ${max} 个字符。` : undefined;
}

function hasControlCharacter(text: string): boolean {
  return [...text].some((character) => character <= '\u001f' || character === '\u007f');
}

function allDigits(text: string): string {
  return text.replace(/\D/g, '');
}

/**
 * Cutting after the separators are gone keeps them from using up the limit.
 */
export function digitsOnly(text: string, max = 11): string {
  return allDigits(text).slice(0, max);
}

/** 138 0013 8000. What is stored is `digitsOnly` of what was typed. */
export function formatPhoneDigits(text: string): string {
  const digits = digitsOnly(text);
  // 138001380 is split into 138, 0013 and 80. Empty groups are filtered out, so 138 gets no
  // trailing space.
  return [digits.slice(0, 3), digits.slice(3, 7), digits.slice(7)].filter(Boolean).join(' ');
}
