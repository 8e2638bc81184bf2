/*
 * Follows threshold photos through the gallery, from listing to export and deletion, and checks
 * that withdrawn consent turns the camera off. The photos are written straight into the page's
 * IndexedDB, so their ages can be chosen freely and no session has to run.
 */
import { type Page, test } from '@playwright/test';
import { ALLOW_DEVICES, eavesdrop, expect, FAKE_DEVICES, setUpClassroom } from './classroom.ts';

const classroom = setUpClassroom();
const HOUR = 3_600_000;

/** Puts photos into the browser's store, as earlier sessions would have. */
async function keepPhotos(page: Page, times: number[]): Promise<void> {
  await page.evaluate(async (times) => {
    // There is no upgrade handler here, so the page must have created the object store already;
    // otherwise opening the transaction throws.
    const opening = indexedDB.open('kelvo-hush-grove-local-v1', 1);
    await new Promise((opened) => {
      opening.onsuccess = opened;
    });
    const saving = opening.result.transaction('threshold-captures', 'readwrite');
    for (const capturedAt of times) {
      const blob = new Blob(['photo'], { type: 'image/jpeg' });
      saving.objectStore('threshold-captures').put({ id: `capture-${capturedAt}`, capturedAt, blob });
    }
    // Waiting for the whole transaction, not the single puts, makes sure the photos are committed
    // before the gallery reads them.
    await new Promise((saved) => {
      saving.oncomplete = saved;
    });
    opening.result.close();
  }, times);
}

test('photos are listed newest first, exported, deleted, and gone after a day', async () => {
  const page = await classroom.open([FAKE_DEVICES, ALLOW_DEVICES]);
  const openGallery = async () => {
    await page.click('#capture-settings-open');
    await page.click('#threshold-capture-gallery-toggle');
  };
  await openGallery();
  await expect(page.locator('#threshold-capture-gallery-list')).toHaveText('暂无本机照片');
  await page.click('#threshold-capture-gallery-close');
  const now = Date.now();
  // The times are out of order to test the sorting, and the third is one second older than a day,
  // so three of four remain.
  const times = [now - 2 * HOUR, now - HOUR, now - 24 * HOUR - 1000, now - 3 * HOUR];
  await keepPhotos(page, times);
  await openGallery();
  const photos = page.locator('#threshold-capture-gallery time');
  const shown = (times: number[]) => times.map((time) => new Date(time).toISOString());
  const listed = () => photos.evaluateAll((times) => times.map((time) => (time as HTMLTimeElement).dateTime));
  await expect.poll(listed).toEqual(shown([now - HOUR, now - 2 * HOUR, now - 3 * HOUR]));

  const downloads: string[] = [];
  page.on('download', (download) => downloads.push(download.suggestedFilename()));
  await page.click('#threshold-capture-gallery-export');
  await expect(page.locator('#toast')).toHaveText('已导出 3 张照片到浏览器下载目录');
  // Colons and dots become hyphens in the file name: 10:05:09.250Z turns into 10-05-09-250Z.
  const stamp = new Date(now - HOUR).toISOString().replace(/[:.]/g, '-');
  await expect.poll(() => downloads.length).toBe(3);
  expect(downloads[0]).toBe(`无声树海抓拍-${stamp}.jpg`);

  await page.locator('.capture').first().getByText('删除').click();
  await expect.poll(listed).toEqual(shown([now - 2 * HOUR, now - 3 * HOUR]));
  await page.click('#threshold-capture-gallery-clear');
  await expect(page.locator('#threshold-capture-gallery-list')).toHaveText('暂无本机照片');
});

test('a camera that opens after the consent was withdrawn goes off again', async () => {
  const page = await classroom.open([FAKE_DEVICES, ALLOW_DEVICES], '', eavesdrop);
  await page.click('#capture-settings-open');
  await page.click('#threshold-capture-authorize');
  // Without consent, pressing the button must not open any device.
  expect(await page.evaluate(() => window.heard.tracks.length)).toBe(0);

  await page.check('#threshold-capture-consent');
  // In one go, before any camera can have opened.
  await page.evaluate(() => {
    // Both clicks happen in one task, so the promise of getUserMedia cannot settle between them
    // and the consent is gone before the stream arrives.
    document.getElementById('threshold-capture-authorize')?.click();
    document.getElementById('threshold-capture-consent')?.click();
  });
  await expect(page.locator('#threshold-capture-authorize')).toBeEnabled();
  // Exactly one ended track shows that the camera did open and was then stopped.
  await expect.poll(() => page.evaluate(() => window.heard.tracks.map((track) => track.readyState))).toEqual(['ended']);
  await expect(page.locator('#threshold-capture-enabled')).not.toBeChecked();
});
