import { normalizeHeader } from '#roster/model/import/cell-text.ts';
import type { TabularSheet } from '#roster/model/import/tabular-sheet.ts';
import { currentAcademicTerm } from '../academic-term.ts';
import { GRADE_SUBJECTS } from '../grade-subjects.ts';

/** 第一次月考.xlsx is about 第一次月考. */
export function examTitleFromFileName(fileName: string): string {
  const title = fileName.replace(/\.(csv|xlsx?)$/i, '').trim();
  return title || `成绩导入-${new Date().toISOString().slice(0, 10)}`;
}

/** The subject that the file's name speaks of, else its headers; empty when they speak of none. */
export function detectSubjectName(fileName: string, headers: readonly string[]): string {
  const subjectIn = (text: string) => GRADE_SUBJECTS.find(({ name }) => text.normalize('NFKC').includes(name))?.name;
  return subjectIn(fileName) ?? subjectIn(headers.join('\n')) ?? '';
}

const DAY = /^(\d{4})\D(\d{1,2})\D(\d{1,2})\D?$/;

type DescribedSheet = Pick<TabularSheet, 'headers' | 'records'> & { name?: string };

/**
 * What a sheet says of its exam. One that was exported does in columns that have one value in all rows; some files have a
 * sheet 语文 and a sheet 数学.
 */
export function describedExam({ name: sheetName = '', headers, records }: DescribedSheet) {
  function toldBy(name: string): string {
    const header = headers.find((header) => normalizeHeader(header) === name);
    const values = new Set(header ? records.map((record) => record[header] ?? '') : []);
    values.delete('');
    return values.size === 1 ? ([...values][0] ?? '') : '';
  }
  const [title, subject, fullScore] = ['考试', '学科', '满分'].map(toldBy);
  const subjectName = subject || GRADE_SUBJECTS.find(({ name }) => name === sheetName.trim())?.name;
  const [, year = '', month = '', day = ''] = DAY.exec(toldBy('日期')) ?? [];
  const occurredOn = [year, month.padStart(2, '0'), day.padStart(2, '0')].join('-');
  return {
    ...(title && { title }),
    ...(subjectName && { subjectName }),
    ...(Number(fullScore) > 0 && { fullScore }),
    ...(year && { occurredOn, ...currentAcademicTerm(new Date(`${occurredOn}T00:00`)) }),
  };
}
