import { expect, test } from 'vitest';
import { buildTeacher, openBrowser } from '#core/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { PREFERENCES } from '../preferences/model/preference-keys.ts';

const service = runTestService();

test('of the settings of the seating page only sound ones are kept', async () => {
  const { cookie } = await buildTeacher(service.db);
  const browser = openBrowser(service.origin, cookie);
  const key = 'personal.seatingRules';
  expect((await browser('PUT', PREFERENCES, { key, value: { class1: { showGender: true } } })).status).toBe(200);
  expect((await browser('GET', `${PREFERENCES}?key=${key}`)).body.data.items).toMatchObject([{ key, value: {} }]);
});
