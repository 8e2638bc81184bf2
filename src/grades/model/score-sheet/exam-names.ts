import { GRADE_SUBJECTS } from '../grade-subjects.ts';

/** 第一次月考.xlsx is about 第一次月考. */
export function examTitleFromFileName(fileName: string): string {
  const title = fileName.replace(/\.(csv|xlsx?)$/i, '').trim();
  return title || `成绩导入-${new Date().toISOString().slice(0, 10)}`;
}

/** The subject that the file's name or its headers speak of; empty when they speak of none. */
export function detectSubjectName(fileName: string, headers: readonly string[]): string {
  const text = [fileName, ...headers].join('\n').normalize('NFKC');
  return GRADE_SUBJECTS.find(({ name }) => text.includes(name))?.name ?? '';
}
