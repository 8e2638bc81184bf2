/*
 * Runs the upload queue against a test service, with `fetch` wrapped so that a test can delay or
 * lose the answer to an upload. The request itself goes out before `line` sees it, so the service
 * may have stored a file that the browser takes for failed. Toasts and the listing show the
 * outcome.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { buildTeacher, signInAs } from '#core/service/testing.ts';
import { openTab } from '#core/testing.ts';
import { connectToastHost } from '#core/toasts.tsx';
import { runTestService } from '#service/testing.ts';
import { coursewareEndpoints } from '../../service/courseware.ts';
import { deleteCoursewareFile, listCourseware } from './courseware-client.ts';
import { uploadFiles } from './courseware-uploads.ts';

const service = runTestService([(api) => coursewareEndpoints(api, async () => false)]);

const toasts: string[] = [];
/** What happens to an upload whose bytes have arrived. */
let line: (answer: Promise<Response>) => Promise<Response>;

beforeEach(async () => {
  openTab();
  signInAs(service, await buildTeacher(service.db));
  // Taken before the stub replaces it, or the wrapper would call itself.
  const throughLine = globalThis.fetch;
  line = (answer) => answer;
  vi.stubGlobal('fetch', (path: string, init?: RequestInit) => {
    const answer = throughLine(path, init);
    return path.endsWith('/uploads') ? line(answer) : answer;
  });
  toasts.length = 0;
  connectToastHost(({ message }) => toasts.push(message));
});
afterEach(() => vi.unstubAllGlobals());

/**
 * The fixed time gives two films of one name the same key, as if the same file were chosen again.
 */
const film = (name: string) => new File([name], name, { lastModified: 1 });
/**
 * Resolves after one `onStored` per file. A file that is too large or already on its way never
 * calls it, so such files go to `uploadFiles` directly.
 */
const upload = (...files: File[]) =>
  new Promise<void>((resolve) => {
    let left = files.length;
    uploadFiles(files, () => {
      left -= 1;
      if (left === 0) resolve();
    });
  });
const listed = async () => (await listCourseware()).files;

test('a file whose answer was lost stands there once when it is chosen again, and anew when it was deleted', async () => {
  // Waits for the answer first, so the file is stored before the loss.
  const loseAnswer: typeof line = async (answer) => {
    await answer;
    throw new TypeError('Failed to fetch');
  };
  for (const _ of [1, 2, 3]) {
    line = loseAnswer;
    await upload(film('微课.mp4'));
  }
  expect(toasts).toEqual(Array(3).fill('微课.mp4：课件上传失败'));
  line = (answer) => answer;
  await upload(film('微课.mp4'));
  expect(await listed()).toHaveLength(1);

  line = loseAnswer;
  await upload(film('公开课.mp4'));
  // Empties the list, so the repeated key brings back a file that is gone, and `sendOnce` must
  // send once more with a new key.
  for (const { id } of await listed()) await deleteCoursewareFile(id);
  line = (answer) => answer;
  await upload(film('公开课.mp4'));
  expect(await listed()).toMatchObject([{ name: '公开课.mp4' }]);
});

test('five files go side by side, the same one once, and what is too large not at all', async () => {
  let underWay = 0;
  let most = 0;
  line = async (answer) => {
    underWay += 1;
    most = Math.max(most, underWay);
    await new Promise((resolve) => setTimeout(resolve, 30));
    underWay -= 1;
    return answer;
  };
  const films = Array.from({ length: 8 }, (_, index) => film(`${index}.mp4`));
  const sent = upload(...films);
  // One byte above 200 × 1024 × 1024 = 209,715,200, without building such a file.
  const tooLarge = Object.defineProperty(film('全天录像.mp4'), 'size', { value: 209_715_201 });
  uploadFiles([film('3.mp4'), tooLarge], () => {});
  await sent;
  expect(most).toBe(5);
  expect(await listed()).toHaveLength(8);
  expect(toasts[0]).toBe('全天录像.mp4 超过 200MB');
});
