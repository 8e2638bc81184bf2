/*
 * Checks what the start card takes from its surroundings: the session length from the address, the
 * field, the buttons and localStorage, and the scene from a global set by the host. The second
 * test opens the built page as a file, without the server.
 */
import { pathToFileURL } from 'node:url';
import { test } from '@playwright/test';
import { ALLOW_DEVICES, expect, FAKE_DEVICES, setUpClassroom } from './classroom.ts';

const classroom = setUpClassroom();

test('the length of the session is typed, pressed, kept, and never taken over from the address', async () => {
  const page = await classroom.open([FAKE_DEVICES, ALLOW_DEVICES], '?m=25');
  const minutes = page.locator('#custom-minutes');
  const label = page.locator('#dur-label');
  const stored = () => page.evaluate(() => localStorage.getItem('mossden.duration.minutes.v1'));
  await expect(label).toHaveText('本次 25 分钟');
  await page.click('#adv summary');
  // Passing through the field without typing must not store the 25 minutes that came from the
  // address.
  await minutes.focus();
  await minutes.blur();
  expect(await stored()).toBeNull();

  await minutes.fill('');
  await minutes.pressSequentially('120');
  await expect(label).toHaveText('本次 120 分钟');
  expect(await stored()).toBe('120');
  await minutes.fill('999');
  // While typing, 999 is out of range and the last good length stays; Enter then brings it down to
  // 240.
  await expect(label).toHaveText('本次 120 分钟');
  await minutes.press('Enter');
  await expect(minutes).toHaveValue('240');
  await minutes.fill('');
  await minutes.blur();
  await expect(minutes).toHaveValue('240');

  await page.click('text=45 分钟');
  await expect(page.locator('#mins [aria-pressed=true]')).toHaveText('45 分钟');
  await page.goto(classroom.address);
  await expect(label).toHaveText('本次 45 分钟');
});

test('the page runs from a plain folder, with its scene fixed by whoever hosts it', async () => {
  const page = await classroom.open([FAKE_DEVICES, ALLOW_DEVICES]);
  // An init script runs from the next navigation on, so it has to be added before the goto.
  await page.addInitScript(() => {
    globalThis.__MOSSDEN_LOCKED_SCENE__ = 'aquarium';
  });
  await page.goto(`${pathToFileURL(classroom.folder)}/index.html?demo=1`);
  await expect(page).toHaveTitle('苔谷水族馆 · 离线版');
  await page.click('#adv summary');
  await expect(page.locator('#scenes')).toBeHidden();
  await page.click('#go');
  await expect(page.locator('#calib')).toBeVisible();
  expect(await page.evaluate(() => document.fonts.check('20px Figtree'))).toBe(true);
});
