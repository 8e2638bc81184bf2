import { join } from 'node:path';
import { expect, test } from '@playwright/test';
import { ALLOW_DEVICES, eavesdrop, FAKE_DEVICES, recordNoise, setUpClassroom } from './classroom.ts';

const classroom = setUpClassroom();

test('a noisy stretch brings a beep, a photo, a warning, a pause and an honest report', async () => {
  test.setTimeout(90_000);
  const sound = join(classroom.folder, 'session.wav');
  await recordNoise(sound, [
    [-50, 12],
    [-20, 11.5],
    [-50, 30],
  ]);
  const flags = [FAKE_DEVICES, ALLOW_DEVICES, `--use-file-for-fake-audio-capture=${sound}`];
  const page = await classroom.open(flags, '?m=1&g=0.5', eavesdrop);

  await page.click('#capture-settings-open');
  await page.check('#threshold-capture-consent');
  await page.click('#threshold-capture-authorize');
  await expect(page.locator('#toast')).toHaveText('已授权摄像头，照片只保存到本机');
  await page.click('#capture-settings-close');
  await expect(page.locator('#capture-settings-open')).toContainText('已开启');

  await page.click('#go');
  await expect(page.locator('#calib')).toBeVisible();
  await expect(page.locator('#end')).toBeVisible({ timeout: 60_000 });

  const { beeps, changes, tracks } = await page.evaluate(() => ({
    ...window.heard,
    masters: [],
    tracks: window.heard.tracks.map((track) => track.readyState),
  }));
  // Half grown at the start, so the clock begins at second 30.
  const begin = (changes.find(({ id }) => id === 'hud')?.at ?? 0) - 30_000;
  const second = (at: number | undefined) => ((at ?? 0) - begin) / 1000;
  const alerts = changes.filter(({ id }) => id === 'alert');
  expect(alerts.map(({ state }) => state)).toEqual(['shown', 'shown paused', 'paused']);
  const [warned, paused, resumed] = alerts.map(({ at }) => second(at));
  expect(beeps).toHaveLength(2);
  expect(Math.abs(second(beeps[0]) - 34)).toBeLessThan(1);
  expect(Math.abs((warned ?? 0) - 37.2)).toBeLessThan(1);
  expect(Math.abs((paused ?? 0) - 43.2)).toBeLessThan(1);
  expect(Math.abs((resumed ?? 0) - 50.7)).toBeLessThan(1);

  await expect(page.locator('#s-eff')).toHaveText(/^00:4[45]$/);
  await expect(page.locator('#s-quiet')).toHaveText(/^7[345]%$/);
  await expect(page.locator('#s-int')).toHaveText('1 次');
  await expect(page.locator('#end-note')).toContainText('全程 01:00');
  await expect(page.locator('#chart')).toBeVisible();

  expect(tracks).toEqual(['ended', 'ended']);
  await expect(page.locator('#end-captures-count')).toHaveText('本次抓拍 1 张，照片只保存在这台电脑上');
  await page.click('#end-captures-open');
  await expect(page.locator('#threshold-capture-gallery img')).toHaveCount(1);
});
