/*
 * Takes the microphone away in four ways: refused when asked, denied beforehand, absent, and lost
 * in the middle of a session. The browser flags and the permissions set before loading decide the
 * first three; the last replaces getUserMedia inside the running page. The tests check what the
 * page tells the user and whether quiet time is still counted.
 */
import { join } from 'node:path';
import { test } from '@playwright/test';
import { ALLOW_DEVICES, eavesdrop, expect, FAKE_DEVICES, recordNoise, setUpClassroom } from './classroom.ts';

const classroom = setUpClassroom();

test('a refused microphone offers a session without judging, then asks for the permission', async () => {
  const page = await classroom.open([FAKE_DEVICES]);
  const start = page.locator('#go');
  await expect(start).toHaveText('授权麦克风并开始');
  await start.click();

  const guide = page.locator('#mic-guide');
  await expect(guide).toBeVisible();
  await expect(page.locator('#mic-guide-title')).toHaveText('需要麦克风权限');
  await expect(start).toHaveText('仍然开始（不判定安静）');

  // The refusal stands, so the button now asks for the permission and must not start an unjudged session.
  await page.click('#mic-guide-retry');
  await expect(guide).toBeVisible();
  await expect(start).toHaveText('检查麦克风权限后开始');
  await page.keyboard.press('Escape');
  await expect(guide).toBeHidden();
  await expect(start).toBeFocused();
  // Enter goes to whatever has the focus, so this works only because closing the guide gave it
  // back to the start button.
  await page.keyboard.press('Enter');
  await expect(guide).toBeVisible();
  await expect(page.locator('#hud')).toBeHidden();
});

test('a microphone denied before is told on the start card', async () => {
  // An empty grant leaves the microphone denied, and it has to stand before the page loads and
  // looks at its permissions.
  const page = await classroom.open([FAKE_DEVICES], '', (page) => page.context().grantPermissions([]));
  await expect(page.locator('#mic-warn')).toContainText('当前浏览器已拒绝麦克风权限');
  await expect(page.locator('#go')).toHaveText('检查麦克风权限后开始');
});

test('without a microphone the session runs by time alone, with the settings chosen last', async () => {
  // Requests are allowed but no fake device is supplied, so the search itself comes up empty.
  const page = await classroom.open([ALLOW_DEVICES], '', eavesdrop);
  await page.click('#go');
  await expect(page.locator('#mic-guide-title')).toHaveText('没有检测到麦克风');
  await page.click('#mic-guide-later');

  await page.click('#adv summary');
  await page.click('text=20 分钟');
  await expect(page.locator('#mic-warn')).toContainText('只按时间陪着走完 20 分钟。');
  await page.locator('#ambi').getByText('开').click();
  await page.click('#go');
  // A second may pass before the first look, so 19:59 is as good as 20:00.
  await expect(page.locator('#timer')).toHaveText(/^(20:00|19:\d\d)$/);
  await expect(page.locator('#m-quiet')).toHaveText('未做安静判定');

  // Muted while it still fades in, the ambient sound has to stay silent.
  await expect(page.locator('#btn-mute')).toHaveText('环境音 · 开');
  await page.waitForTimeout(1000);
  await page.click('#btn-mute');
  await page.waitForTimeout(3000);
  // Had the fade-in gone on after the mute, the gain would have risen again within these 3 s.
  expect(await page.evaluate(() => window.heard.masters[0]?.gain.value)).toBeLessThan(0.01);

  await page.click('#btn-stop');
  await expect(page.locator('#end-note')).toContainText('本次没有麦克风数据');
  await expect(page.locator('#chart-wrap')).toBeHidden();
});

test('a microphone that falls out stops the growth, not the clock, until it is plugged in again', async () => {
  const sound = join(classroom.folder, 'quiet.wav');
  await recordNoise(sound, [[-50, 120]]);
  const flags = [FAKE_DEVICES, ALLOW_DEVICES, `--use-file-for-fake-audio-capture=${sound}`];
  const page = await classroom.open(flags, '?m=1', eavesdrop);
  await page.click('#go');
  const quiet = page.locator('#m-eff');
  // At least 2 s must have been counted first, or a standstill later would prove nothing.
  await expect(quiet).toHaveText(/^有效安静 00:(0[2-9]|[1-5]\d)$/);
  await page.evaluate(() => {
    const devices = navigator.mediaDevices;
    // This is the listening version that eavesdrop installed. Putting it back lets the reopened
    // microphone be noted too, which the last check needs.
    const open = devices.getUserMedia;
    devices.getUserMedia = () => Promise.reject(new DOMException('', 'NotFoundError'));
    window.plugIn = () => {
      devices.getUserMedia = open;
    };
    // Stopping a track from script fires no ended event, so the page cannot learn of the loss that
    // way.
    window.heard.tracks[0]?.stop();
  });
  await expect(page.locator('#toast')).toHaveText('麦克风断开了，恢复之前不作安静判定');
  const grown = await quiet.textContent();
  await page.waitForTimeout(7000);
  expect(await quiet.textContent()).toBe(grown);

  await page.evaluate(() => window.plugIn());
  await expect(quiet).not.toHaveText(grown ?? '');
  await page.click('#btn-stop');
  await expect(page.locator('#s-quiet')).toHaveText('100%');
  await expect(page.locator('#end-note')).toContainText('麦克风中断、没有测量');
  // One track is the microphone that was cut off, the other its replacement; the end of the
  // session must release the latter.
  expect(await page.evaluate(() => window.heard.tracks.map((track) => track.readyState))).toEqual(['ended', 'ended']);
});
