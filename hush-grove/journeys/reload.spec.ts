/*
 * Starts a session, loads the page again under a different address, and checks that the running
 * session wins over that address until it is stopped.
 */
import { join } from 'node:path';
import { test } from '@playwright/test';
import { ALLOW_DEVICES, eavesdrop, expect, FAKE_DEVICES, recordNoise, setUpClassroom } from './classroom.ts';

const classroom = setUpClassroom();

test('a page loaded anew goes on with the session, its wood and its judging; an ended one is gone', async () => {
  const sound = join(classroom.folder, 'quiet.wav');
  await recordNoise(sound, [[-50, 120]]);
  const flags = [FAKE_DEVICES, ALLOW_DEVICES, `--use-file-for-fake-audio-capture=${sound}`];
  const page = await classroom.open(flags, '?m=10&g=0.5&scene=aquarium', eavesdrop);
  await page.click('#go');
  const quiet = page.locator('#m-eff');
  // Half of 10 minutes counts as grown from the start, so 05:03 means 3 s of real quiet.
  await expect(quiet).toHaveText('有效安静 05:03');

  // The way back may be another address: the session counts, not what the address asks for.
  await page.goto(`${classroom.address}?m=20`);
  await expect(page).toHaveTitle(/水族馆/);
  await expect(page.locator('#start')).toBeHidden();
  await expect(quiet).toHaveText('有效安静 05:06');
  // With 05:06 of 10 minutes done, about 04:54 is left; the pattern leaves room for a slow reload.
  await expect(page.locator('#timer')).toHaveText(/^04:[2-5]\d$/);
  await expect(page.locator('#m-quiet')).toHaveText('安静率 100%');

  await page.click('#btn-stop');
  await expect(page.locator('#chart')).toBeVisible();
  await expect(page.locator('#end-note')).toContainText('判定为安静');
  await page.click('#again');
  // With the session over, the 20 minutes of the address count at last.
  await expect(page.locator('#dur-label')).toHaveText('本次 20 分钟');
});
