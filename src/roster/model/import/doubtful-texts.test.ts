/*
 * Puts the cells of each case into a single column, maps one field to it and compares the texts
 * that findDoubtfulTexts picks out with the expected ones.
 */
import { expect, test } from 'vitest';
import { type FieldMapping, IMPORT_FIELDS, type ImportField } from '../../contract/student-import.ts';
import { findDoubtfulTexts } from './doubtful-texts.ts';
import { IMPORT_FIELD_LABELS } from './import-fields.ts';

test.each([
  ['studentNo', '20260101 A12 2026-01 学号', ''],
  ['studentNo', '陈思远 平均分 Jan-26 2.02601E+11', '陈思远 平均分 Jan-26 2.02601E+11'],
  ['fullName', '孙逸 孙逸(转学) Ann', ''],
  ['fullName', '1 男 女 高一(1)班', '1 男 女 高一(1)班'],
  ['gender', '1 男生 未知 x', 'x'],
  ['academicGroup', 'A 2组 330106201203181234', '330106201203181234'],
  ['residencyType', '住校 全寄', '全寄'],
  ['dormitory', '301 3-12 3号楼 3月12日 3/12/26 12-Mar', '3月12日 3/12/26 12-Mar'],
  [
    'classPositions',
    '班长、学习委员 负责每天把教室后面的图书角整理好并且登记好',
    '负责每天把教室后面的图书角整理好并且登记好',
  ],
] as [ImportField, string, string][])(
  'in the column of %s with %s, a person looks at "%s"',
  (field, cells, doubtful) => {
    const header = IMPORT_FIELD_LABELS[field];
    const records = cells.split(' ').map((cell) => ({ [header]: cell }));
    // The other fields get an empty header, so no values are collected for them.
    const mapping = Object.fromEntries(
      IMPORT_FIELDS.map((name) => [name, name === field ? header : '']),
    ) as FieldMapping;
    // 学号 passes in the first case because a cell equal to its own header is dropped before the
    // check.
    const found = findDoubtfulTexts(records, mapping).get(field);
    // A field without doubts still has an entry, whose empty list joins to ''; a missing entry
    // would give undefined and fail.
    expect(found?.texts.join(' ')).toBe(doubtful);
  },
);
