import { expect, test } from 'vitest';
import {
  checkOrganization,
  customSchoolTyped,
  emptyOrganization,
  nameTyped,
  organizationSlugFromName,
  schoolChosen,
  slugTyped,
} from './new-organization.ts';

test.each([
  ['Sunny Side  School', 'sunny-side-school'],
  ['！？。', 'org'],
  ['青禾实验学校', '青禾实验学校'],
  [' - No. 1 -', 'no-1'],
])('%s is identified by %s', (name, slug) => {
  expect(organizationSlugFromName(name)).toBe(slug);
});

const school = { name: 'Qinghe School', city: '杭州市', district: '西湖区', type: '学校' };

test('name and identifier follow the school until they are typed by hand', () => {
  const chosen = schoolChosen(slugTyped(emptyOrganization, 'My_School 1'), school);
  expect(chosen).toMatchObject({ name: 'Qinghe School', slug: 'qinghe-school' });
  expect(customSchoolTyped(chosen, 'Green')).toMatchObject({ name: 'Green', slug: 'green' });

  const typed = slugTyped(chosen, 'My_School 1');
  expect(typed.slug).toBe('myschool1');
  expect(nameTyped(typed, 'Other')).toMatchObject({ name: 'Other', slug: 'myschool1' });
  const emptied = nameTyped(slugTyped(typed, ''), 'Other');
  expect(emptied.slug).toBe('other');
  expect(schoolChosen(emptied, school)).toMatchObject({ name: 'Other', slug: 'other' });
});

test('what is sent names the school only with its province, or says what is wrong', () => {
  const draft = slugTyped(nameTyped(emptyOrganization, ' 青禾实验学校 '), 'qinghe-1');
  expect(checkOrganization(draft)).toEqual({ name: '青禾实验学校', slug: 'qinghe-1' });
  expect(checkOrganization({ ...draft, school })).not.toHaveProperty('schoolName');
  const province = { code: '330000', name: '浙江省' };
  expect(checkOrganization({ ...draft, province, isCustomSchool: true })).toEqual({
    name: '青禾实验学校',
    slug: 'qinghe-1',
    region: { province: '浙江省' },
  });
  expect(checkOrganization({ ...draft, province, school })).toMatchObject({
    schoolName: 'Qinghe School',
    isCustomSchool: false,
  });
  expect(checkOrganization(nameTyped(emptyOrganization, '青禾实验学校'))).toMatch('组织标识仅允许 3-30 位');
  expect(checkOrganization(nameTyped(emptyOrganization, '青'))).toMatch('组织名称须为 2-30 个字符');
});
