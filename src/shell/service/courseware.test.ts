import { sql } from 'drizzle-orm';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type BuiltTeacher, buildTeacher, signInAs } from '#core/service/testing.ts';
import { openTab } from '#core/testing.ts';
import { PIXEL, runTestService } from '#service/testing.ts';
import {
  coursewareFileContentUrl,
  deleteCoursewareFile,
  deleteCoursewareMessage,
  listCourseware,
  postCoursewareMessage,
  preflightCoursewareUpload,
  releaseCoursewareFile,
  renewCoursewareFile,
  uploadCoursewareFile,
} from '../personal/courseware/courseware-client.ts';
import { appendPersonalTasks } from '../personal/tasks/task-client.ts';
import { coursewareEndpoints, purgeCourseware } from './courseware.ts';
import { personalTaskEndpoints } from './personal-tasks.ts';

/**
 * Three full files fill the space and six full uploads fill the month, so either limit can be
 * reached without the other: deleting files frees space but no traffic.
 */
const MOST = { fileBytes: 1000, spaceBytes: 3000, monthlyBytes: 6000 };

/**
 * The callback that shows other people's files answers false here, so a file of another teacher
 * ends in a 404.
 */
const service = runTestService([personalTaskEndpoints, (api) => coursewareEndpoints(api, async () => false, MOST)]);

let teacher: BuiltTeacher;
// A new teacher has no files and no uploads counted yet, so the sums in one test don't depend on
// another test.
beforeEach(async () => {
  openTab();
  teacher = await buildTeacher(service.db);
  signInAs(service, teacher);
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => vi.unstubAllGlobals());

const file = (name: string, content: BlobPart = name, type = '') => new File([content], name, { type });
const sized = (name: string, bytes: number) => file(name, new Uint8Array(bytes));
const upload = async (sent: File, options = {}) => (await uploadCoursewareFile(sent, options)).file;
const read = (id: string, download = false) => fetch(coursewareFileContentUrl(id, download));
const names = async () => (await listCourseware()).files.map(({ name }) => name);
/**
 * Shifts every file of every teacher, but no messages. The number of days is bound as text such as
 * "6 days" and cast to an interval.
 */
const letDaysPass = (days: number) =>
  service.db.execute(sql`update courseware_files set expires_at = expires_at - ${`${days} days`}::interval`);

test('what one device uploads, another of the same teacher finds, renews and deletes; others find nothing', async () => {
  const { id } = await upload(file('分数 (第3课).pptx', 'slides', 'application/vnd.ms-powerpoint'));
  await postCoursewareMessage('https://example.com');
  const { files, messages, quota } = await listCourseware();
  expect(files).toMatchObject([{ id, name: '分数 (第3课).pptx', mimeType: 'application/vnd.ms-powerpoint', size: 6 }]);
  expect(messages).toMatchObject([{ content: 'https://example.com' }]);
  // "slides" is 6 bytes. The space leaves 3000 - 6 = 2994 and the month 6000 - 6 = 5994, and the
  // smaller of the two is what remains.
  expect(quota).toMatchObject({ usedBytes: 6, uploadUsedBytes: 6, remainingBytes: 2994 });
  expect(await (await read(id)).text()).toBe('slides');

  // Twelve days pass in all, more than a file lasts. It is still listed because the renewal in
  // between counted its time from that moment again.
  await letDaysPass(6);
  await renewCoursewareFile(id);
  await letDaysPass(6);
  expect(await names()).toHaveLength(1);

  signInAs(service, await buildTeacher(service.db));
  expect(await listCourseware()).toMatchObject({ files: [], messages: [] });
  // A stranger gets the same answer as for a file that doesn't exist, and can't renew or delete it
  // either.
  expect((await read(id)).status).toBe(404);
  await expect(renewCoursewareFile(id)).rejects.toThrow('文件不存在');
  await expect(deleteCoursewareFile(id)).rejects.toThrow('文件不存在');
  await expect(deleteCoursewareMessage(messages[0]?.id ?? '')).rejects.toThrow('已经删除');

  signInAs(service, teacher);
  await deleteCoursewareFile(id);
  await deleteCoursewareMessage(messages[0]?.id ?? '');
  // Deleting gives the 6 bytes of space back, but they stay in the month's traffic.
  expect(await listCourseware()).toMatchObject({
    files: [],
    messages: [],
    quota: { usedBytes: 0, uploadUsedBytes: 6 },
  });
});

// Name and declared type don't decide: HTML sent as image/png is an attachment, while real picture
// bytes named a.txt are shown inline. An SVG is shown too, but under a sandbox policy because it
// can carry scripts.
test.each([
  ['a page that calls itself a picture', file('a.png', '<script>', 'image/png'), 'attachment', null],
  ['a picture', file('a.txt', PIXEL), 'inline', null],
  ['a drawing', file('a.svg', '<svg/>', 'image/svg+xml'), 'inline', 'sandbox'],
  ['a document', file('a.pdf', '%PDF-1.7'), 'attachment', null],
])('%s is shown only where it can do no harm', async (_, sent, place, policy) => {
  const { id } = await upload(sent);
  const { headers } = await read(id);
  expect(headers.get('content-disposition')).toMatch(place);
  expect(headers.get('content-security-policy')).toBe(policy);
  expect(headers.get('x-content-type-options')).toBe('nosniff');
  // Asking for a download makes an attachment even of what is otherwise shown inline.
  expect((await read(id, true)).headers.get('content-disposition')).toMatch('attachment');
});

// What comes before the last slash or backslash is dropped, and so are control characters. "/"
// leaves nothing, and the service puts its own name in place of an empty one.
test.each([
  ['../../etc/passwd', 'passwd'],
  ['C:\\课件\\一.doc', '一.doc'],
  ['a\0\n.txt', 'a.txt'],
  ['..', '..'],
  ['/', '未命名文件'],
])('a file named %j is kept as %j', async (sent, kept) => {
  const { id, name } = await upload(file(sent, 'x'));
  expect(name).toBe(kept);
  expect(await (await read(id)).text()).toBe('x');
});

test('only whole files within the limits are kept, also when two are sent at once', async () => {
  await upload(sized('just fits', 1000));
  await expect(upload(sized('a byte too much', 1001))).rejects.toThrow('文件太大');
  // The header promises 9 bytes and the body brings 4. The upload is refused and takes no space,
  // as the 2000 bytes remaining below show.
  const headers = { 'content-type': 'application/octet-stream', 'x-file-size': '9' };
  const cut = await fetch('/api/kelvo/v1/courseware/uploads', { method: 'POST', headers, body: 'half' });
  expect(await cut.json()).toMatchObject({ error: { code: 'INCOMPLETE_FILE' } });

  expect(await preflightCoursewareUpload(900)).toMatchObject({ allowed: true, quota: { remainingBytes: 2000 } });
  await upload(sized('second', 900));
  // 1900 bytes are used, so one file of 600 fits (2500) and a second doesn't (3100). Which one
  // wins is open, hence the sorted statuses.
  const race = await Promise.allSettled([upload(sized('third', 600)), upload(sized('fourth', 600))]);
  expect(race.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
  expect(await preflightCoursewareUpload(600)).toMatchObject({ allowed: false, quota: { remainingBytes: 500 } });
  expect(await names()).toHaveLength(3);
});

test('the uploads of a month are counted together, deleted or not', async () => {
  // Six uploads of 1000 bytes reach the month's 6000 exactly, which is still allowed. A seventh of
  // one byte fails although the space is empty.
  for (let sent = 0; sent < 6; sent += 1) await deleteCoursewareFile((await upload(sized('again', 1000))).id);
  await expect(upload(sized('too many', 1))).rejects.toThrow('本月的上传流量已用完');
  // A stored month other than the current one makes the count start from zero with the next
  // upload.
  await service.db.execute(sql`update courseware_spaces set month = '2026-01'`);
  await upload(sized('next month', 1000));
  expect((await listCourseware()).quota.uploadUsedBytes).toBe(1000);
});

test('the same upload sent again is kept once', async () => {
  const once = { idempotencyKey: 'courseware-once' };
  expect((await upload(file('a'), once)).id).toBe((await upload(file('a'), once)).id);
  expect(await names()).toEqual(['a']);
});

test('after a week a file goes, unless a todo or a note refers to it', async () => {
  await upload(file('forgotten'));
  const ofNote = await upload(file('of a note'), { keepFor: 'NOTE' });
  const { id, name, mimeType, size } = await upload(file('of a todo', 'x', 'text/plain'));
  const task = { id: 'todo', title: 't', dueOn: '2026-09-02', priority: 'P2' as const, category: '待办' };
  await appendPersonalTasks(
    [
      {
        ...task,
        classId: null,
        className: null,
        remark: null,
        completed: false,
        createdAt: '',
        attachments: [{ id, name, mimeType, size }],
      },
    ],
    'task-with-file',
  );
  await service.db.execute(sql`
    insert into personal_tasks (user_id, id, title, due_on, priority, category, attachments, created_at)
    select user_id, 'odd', title, due_on, priority, category, '[{"id":"\\u0000","name":"\\ud83d"}]', now()
    from personal_tasks where id = 'todo'`);
  await letDaysPass(8);
  expect((await names()).sort()).toEqual(['of a note', 'of a todo']);
  await purgeCourseware(service.db);
  const { files } = await listCourseware();
  expect(Object.fromEntries(files.map(({ name, keptFor }) => [name, keptFor]))).toEqual({
    'of a note': 'NOTE',
    'of a todo': 'TODO',
  });
  // Both rows ran out a day or so ago, yet the listing reports a time ahead for files that are
  // still needed.
  expect(files.every(({ expiresAt }) => Date.parse(expiresAt) > Date.now())).toBe(true);
  expect((await read(id)).status).toBe(200);
  // Selects no columns because the number of rows is enough: the purge removed the forgotten
  // file's object and left the other.
  const kept = await service.db.execute(sql`select from file_objects where name in ('forgotten', 'of a todo')`);
  expect(kept.rows).toHaveLength(1);

  await expect(deleteCoursewareFile(id)).rejects.toThrow('这个文件是待办的附件，请先在待办中移除');
  expect((await read(id)).status).toBe(200);
  await service.db.execute(sql`update personal_tasks set completed = true where id = 'todo'`);
  await deleteCoursewareFile(id);

  expect((await listCourseware()).files).toMatchObject([{ name: 'of a note', keptFor: 'NOTE' }]);
  await expect(deleteCoursewareFile(ofNote.id)).rejects.toThrow('这个文件是观察日志的附件');
  await releaseCoursewareFile(ofNote.id); // the note is gone
  // The release gave the file a fresh term without a use to hold it: after 6 days it is there,
  // after 8 it is gone.
  await letDaysPass(6);
  expect(await names()).toEqual(['of a note']);
  await letDaysPass(2);
  expect(await names()).toEqual([]);
});
