/*
 * Checks the way from a record to the form and back: where a field takes its value from, and what
 * becomes of spaces, emptied fields and club tags.
 */
import { expect, test } from 'vitest';
import type { StudentRecord } from '#roster/contract.ts';
import { basicInfoForm, basicInfoOf } from './basic-info-form.ts';

/**
 * 合唱团 is in both lists of tags, so it counts as coming from a club and only 篮球 reaches the form.
 */
const student = {
  fullName: '李子轩',
  version: 3,
  guardianPhone: '13800000001',
  dormitory: null,
  clubTags: ['合唱团', '篮球'],
  clubMembershipTags: ['合唱团'],
} as StudentRecord;

test('what the phone unlocked counts until the record is known in a later version', () => {
  const detail = { recordVersion: 3, guardianPhone: '13800000009', guardianRelation: '外婆' };
  expect(basicInfoForm(student, detail)).toMatchObject({ guardianPhone: '13800000009', guardianRelation: '外婆' });
  // Version 4 no longer equals recordVersion 3, so the record's own number returns.
  expect(basicInfoForm({ ...student, version: 4 }, detail)).toMatchObject({ guardianPhone: '13800000001' });
});

test('empty fields empty the record; tags of clubs are never sent', () => {
  const form = { ...basicInfoForm(student, null), fullName: ' 李梓轩 ', guardianPhone: '  ', guardianName: ' 陈岚 ' };
  expect(basicInfoOf(form)).toEqual({
    fullName: '李梓轩',
    nationalStudentId: null,
    guardianName: '陈岚',
    guardianRelation: null,
    guardianPhone: null,
    dormitory: null,
    enrollmentStatus: null,
    enrollmentType: 'NORMAL',
    residencyType: null,
    clubTags: ['篮球'],
  });
});
