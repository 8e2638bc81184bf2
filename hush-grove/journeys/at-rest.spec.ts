/*
 * Counts the frames the page asks for while in use, after a minute untouched, and after a key
 * press. The page runs on a fake clock that the test winds forward, so no real minute has to pass.
 */
import { test } from '@playwright/test';
import { ALLOW_DEVICES, expect, FAKE_DEVICES, setUpClassroom } from './classroom.ts';

const classroom = setUpClassroom();

test('a scene that nobody uses draws few frames, as sharp as before, until a press wakes it', async () => {
  const page = await classroom.open([FAKE_DEVICES, ALLOW_DEVICES], '', (opened) => opened.clock.install());
  await page.setViewportSize({ width: 2000, height: 200 });
  await page.evaluate(() => {
    const request = window.requestAnimationFrame;
    window.requestAnimationFrame = (draw) => {
      document.body.dataset.frames = String(Number(document.body.dataset.frames ?? 0) + 1);
      return request(draw);
    };
  });
  const framesIn = async (ms: number) => {
    await page.evaluate(() => delete document.body.dataset.frames);
    await page.clock.runFor(ms);
    return Number(await page.locator('body').getAttribute('data-frames'));
  };
  expect(await framesIn(1000)).toBeGreaterThan(40);

  // fastForward jumps over the idle minute, while runFor plays a stretch through, so frames are
  // counted only in the latter.
  await page.clock.fastForward(61_000);
  const atRest = await framesIn(4000);
  expect(atRest).toBeGreaterThan(30);
  // Between 30 and 50 frames in 4 s is about ten a second, against more than 40 a second when
  // awake.
  expect(atRest).toBeLessThan(50);
  expect(await page.locator('#game').getAttribute('width')).toBe('2000');

  await page.keyboard.press('Tab');
  await page.clock.runFor(200);
  expect(await framesIn(1000)).toBeGreaterThan(40);
});
