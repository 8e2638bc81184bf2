/*
 * Feeds a noise file to the browser as its microphone, runs one judged session on it and compares
 * the page's reactions with the times the noise dictates. While the session runs, the page's own
 * notes in window.heard collect beeps, class changes and tracks. They are read once the end card
 * shows, and the report is checked after that.
 */
import { join } from 'node:path';
import { test } from '@playwright/test';
import { ALLOW_DEVICES, eavesdrop, expect, FAKE_DEVICES, recordNoise, setUpClassroom } from './classroom.ts';

const classroom = setUpClassroom();

// The room is heard in real time. A machine that is held up for a second misses part of the noise, as it should.
test.describe.configure({ retries: 2 });

test('a noisy stretch brings a beep, a photo, a warning, a pause and an honest report', async () => {
  const sound = join(classroom.folder, 'session.wav');
  // Lengths count half seconds: 12 s quiet at -50 dB, 11.5 s loud at -20 dB, then 30 s quiet.
  await recordNoise(sound, [
    [-50, 24],
    [-20, 23],
    [-50, 60],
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
  await expect(page.locator('#end')).toBeVisible({ timeout: 90_000 });

  // Tracks and gain nodes are live browser objects, not plain data, so only the tracks' states are
  // handed out and the gains are left behind.
  const { beeps, changes, tracks } = await page.evaluate(() => ({
    ...window.heard,
    masters: [],
    tracks: window.heard.tracks.map((track) => track.readyState),
  }));
  // Half grown at the start, so the clock begins at second 30.
  const begin = (changes.find(({ id }) => id === 'hud')?.at ?? 0) - 30_000;
  // The HUD's first change counts as second 30, so a beep at second 34 comes 4 s after it.
  const second = (at: number | undefined) => ((at ?? 0) - begin) / 1000;
  const alerts = changes.filter(({ id }) => id === 'alert');
  expect(alerts.map(({ state }) => state)).toEqual(['shown', 'shown paused', 'paused']);
  const [warned = 0, paused = 0, resumed = 0] = alerts.map(({ at }) => second(at));
  expect(beeps).toHaveLength(2);
  const beeped = second(beeps[0]);
  for (const [what, at, expected] of [
    ['beep', beeped, 34],
    ['warning after the beep', warned - beeped, 3.2],
    ['pause after the warning', paused - warned, 6],
    ['growth again after the pause', resumed - paused, 7.5],
  ] as const) {
    expect(Math.abs(at - expected), `${what} at ${at.toFixed(1)} s`).toBeLessThan(1.5);
  }

  // Both figures describe the same minute: 43 to 46 quiet seconds of 60 are 72 to 77 %.
  await expect(page.locator('#s-eff')).toHaveText(/^00:4[3-6]$/);
  await expect(page.locator('#s-quiet')).toHaveText(/^7[1-7]%$/);
  await expect(page.locator('#s-int')).toHaveText('1 次');
  await expect(page.locator('#end-note')).toContainText('全程 01:00');
  await expect(page.locator('#chart')).toBeVisible();

  expect(tracks).toEqual(['ended', 'ended']);
  await expect(page.locator('#end-captures-count')).toHaveText('本次抓拍 1 张，照片只保存在这台电脑上');
  await page.click('#end-captures-open');
  await expect(page.locator('#threshold-capture-gallery img')).toHaveCount(1);
});
