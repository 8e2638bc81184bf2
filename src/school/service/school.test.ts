/*
 * Tests regions, the founding and search of schools, and the class catalogue through the client
 * functions against a running test service. One service and one teacher serve the whole file, and
 * whoever a test signs in stays signed in for the next. Tests that need a certain user therefore
 * sign her in themselves.
 */
import { beforeAll, expect, test } from 'vitest';
import { type BuiltTeacher, buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { createClass } from '#roster/service/classes.ts';
import { buildClass } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { createOrganization, listRegions, searchSchools } from '../client/organization-api.ts';
import { fetchSchoolCatalog, listFoundationClasses } from '../client/school-foundation.ts';

const service = runTestService();
let teacher: BuiltTeacher;

beforeAll(async () => {
  teacher = await buildTeacher(service.db);
  signInAs(service, teacher);
});

test('regions lead from a province to its districts', async () => {
  // Finds a region's code by its name, so that the tests spell out names and no codes.
  const at = async (level: 'province' | 'city' | 'district', name: string, parent?: string) => {
    const found = (await listRegions(level, parent)).find((region) => region.name === name);
    return found?.code ?? '';
  };
  const names = async (level: 'city' | 'district', parent: string) =>
    (await listRegions(level, parent)).map(({ name }) => name);

  expect(await listRegions('province')).toHaveLength(34);
  expect(await names('district', await at('city', '杭州市', await at('province', '浙江省')))).toContain('西湖区');
  const beijing = await at('province', '北京市');
  // Beijing's children are districts, so citiesOf returns the province itself, and the same code
  // leads on to the districts in the next step.
  expect(await names('city', beijing)).toEqual(['北京市']);
  expect(await names('district', await at('city', '北京市', beijing))).toContain('海淀区');
  // A city that belongs to no other is found among the cities.
  expect(await names('city', await at('province', '湖北省'))).toEqual(expect.arrayContaining(['武汉市', '仙桃市']));
  // A parent that isn't in the map gives an empty list, not an error.
  expect(await names('city', 'nowhere')).toEqual([]);
});

test('a school is founded once; its slug is its own', async () => {
  const draft = {
    name: '青禾实验学校',
    slug: 'qinghe-1',
    region: { province: '浙江省', city: '杭州市', district: '西湖区' },
    schoolName: '杭州青禾实验中学',
    isCustomSchool: true,
  };
  // Sent at the same time on purpose: the second waits for the lock on the slug, finds a school
  // with the same founder and name, and answers with its id.
  const both = await Promise.all([createOrganization(draft), createOrganization(draft)]);
  expect(both[0]).toEqual(both[1]);
  // The same founder and slug, but another name: this is no repeated request any more.
  await expect(createOrganization({ ...draft, name: '另一所学校' })).rejects.toMatchObject({ code: 'SLUG_TAKEN' });
  signInAs(service, await buildTeacher(service.db));
  // Word for word the same draft, yet from another user, so the founder doesn't match.
  await expect(createOrganization(draft)).rejects.toMatchObject({ code: 'SLUG_TAKEN' });
  await expect(createOrganization({ ...draft, slug: 'Qing He' })).rejects.toMatchObject({ status: 400 });

  const found = { name: '杭州青禾实验中学', city: '杭州市', district: '西湖区', type: '中学' };
  // The result carries the school name, not the organization's 青禾实验学校, and its type is read from
  // the end of that name.
  expect(await searchSchools({ province: '浙江省', keyword: '青禾' })).toEqual([found]);
  expect(await searchSchools({ province: '浙江省', keyword: '青禾', city: '宁波市' })).toEqual([]);
  // With LIKE this would find every school in the province; here no name contains the character.
  expect(await searchSchools({ province: '浙江省', keyword: '%' })).toEqual([]);
});

test('classes name their year and grade by the catalogue, those without get the present year', async () => {
  const { accountId } = await buildSchool(service.db, { admin: teacher });
  const colleague = await buildTeacher(service.db);
  // The test before left another teacher signed in. This one signs in with the account of the new
  // school.
  signInAs(service, teacher, accountId);
  await buildClass(service.db, accountId, colleague, { name: '火箭班' });
  // Made with 10 before 2, so that the order expected below can't come from the order of creation.
  for (const name of ['高一10班', '高一2班']) {
    const fields = { name, code: `2025-${name}`, groupType: 'CLASS' as const };
    await createClass(service.db, { accountId, userId: teacher.userId }, fields);
  }

  const { academicYears, terms, subjects, gradeLevels } = await fetchSchoolCatalog();
  const year = academicYears.find(({ status }) => status === 'ACTIVE');
  // If no year were active, year would be undefined, no term would match and the next check would
  // fail.
  const ofYear = terms.filter(({ academicYearId }) => academicYearId === year?.id);
  expect(ofYear.map(({ name }) => name)).toEqual([`${year?.name} 第一学期`, `${year?.name} 第二学期`]);
  // Counted over the terms of all years, not just the present one.
  expect(terms.filter(({ status }) => status === 'ACTIVE')).toHaveLength(1);
  expect(subjects.map(({ name }) => name)).toContain('语文');

  const classes = await listFoundationClasses();
  // Numbers are compared as numbers: 2 comes before 10, where plain text order would put 10 first.
  // The class without a grade comes last.
  expect(classes.map(({ name }) => name)).toEqual(['高一2班', '高一10班', '火箭班']);
  // 火箭班 names neither year nor grade, so it gets the active year and the group for classes without
  // a grade.
  expect(classes[2]).toMatchObject({ academicYearId: year?.id, gradeLevelId: '未分年级' });
  expect(gradeLevels.find(({ id }) => id === classes[0]?.gradeLevelId)?.name).toBe('高一');
});
