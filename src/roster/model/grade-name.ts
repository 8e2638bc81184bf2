const GRADES: [RegExp, string][] = [
  [/初一|七年级|7年级/, '七年级'],
  [/初二|八年级|8年级/, '八年级'],
  [/初三|九年级|9年级/, '九年级'],
  [/高一/, '高一'],
  [/高二/, '高二'],
  [/高三/, '高三'],
  [/一年级|1年级/, '一年级'],
  [/二年级|2年级/, '二年级'],
  [/三年级|3年级/, '三年级'],
  [/四年级|4年级/, '四年级'],
  [/五年级|5年级/, '五年级'],
  [/六年级|6年级/, '六年级'],
  // 七（1）班. Whether 一（1）班 is in 初一, 高一 or 一年级 nobody can tell.
  [/(?<!十)七 ?[（(]? ?\d/, '七年级'],
  [/(?<!十)八 ?[（(]? ?\d/, '八年级'],
  [/(?<!十)九 ?[（(]? ?\d/, '九年级'],
];

/** The school's name of the grade that a class name tells, as 八年级 for 初二3班; null when it tells none. */
export function gradeName(className: string): string | null {
  return GRADES.find(([pattern]) => pattern.test(className))?.[1] ?? null;
}
