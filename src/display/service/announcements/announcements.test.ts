import { sql } from 'drizzle-orm';
import { beforeAll, expect, test } from 'vitest';
import { type BuiltTeacher, buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { buildClass, buildStaff } from '#roster/service/testing.ts';
import { PIXEL, runTestService } from '#service/testing.ts';
import { deleteCoursewareFile } from '#shell/personal/courseware/courseware-client.ts';
import { purgeCourseware } from '#shell/service/courseware.ts';
import {
  announcementImageUrl,
  createAnnouncement,
  listAnnouncements,
  retireAnnouncement,
  uploadAnnouncementImage,
} from '../../client/announcements-api.ts';
import type { AnnouncementDraft } from '../../contract/announcements.ts';
import { buildDisplay, openScreen } from '../testing.ts';

const service = runTestService();
let homeroom: BuiltTeacher;
let colleague: BuiltTeacher;
let accountId: string;
let classId: string;
beforeAll(async () => {
  const { db } = service;
  homeroom = await buildTeacher(db);
  colleague = await buildTeacher(db);
  ({ accountId } = await buildSchool(db, { admin: await buildTeacher(db), teachers: [homeroom, colleague] }));
  classId = await buildClass(db, accountId, homeroom);
  await buildStaff(db, classId, colleague, 'SUBJECT');
  signInAs(service, homeroom, accountId);
});

const publish = (draft: Partial<AnnouncementDraft> = {}, key: string = crypto.randomUUID()) =>
  createAnnouncement(classId, { content: '明天带圆规', marquee: false, priority: 'NORMAL', ...draft }, key);
const latest = async () => (await listAnnouncements(classId, { includeInactive: true }))[0];

test('an announcement stands once, until it is withdrawn or over', async () => {
  const key = crypto.randomUUID();
  for (const _ of [1, 2]) await publish({ content: ' 明天带圆规 ' }, key);
  await expect(publish({ content: '后天带圆规' }, key)).rejects.toMatchObject({ status: 409 });
  const shown = await listAnnouncements(classId);
  expect(shown).toMatchObject([{ content: '明天带圆规', status: 'ACTIVE', category: 'CLASS_NOTICE', version: 1 }]);
  const [{ id = '', expiresAt } = {}] = shown;
  expect(Date.parse(expiresAt ?? '') - Date.now()).toBeGreaterThan(719 * 3_600_000);

  signInAs(service, colleague, accountId);
  await retireAnnouncement(id, crypto.randomUUID());
  await expect(retireAnnouncement(id, crypto.randomUUID())).rejects.toThrow('已不在展示中');
  signInAs(service, homeroom, accountId);
  expect(await listAnnouncements(classId)).toEqual([]);
  expect(await latest()).toMatchObject({ id, status: 'RETIRED', version: 2 });

  await publish({ expiresHours: 1 });
  await service.db.execute(
    sql`update announcements set expires_at = now() - interval '1 second' where retired_at is null`,
  );
  expect(await latest()).toMatchObject({ status: 'EXPIRED' });
  await expect(publish({ priority: 'URGENT' as never })).rejects.toMatchObject({
    status: 400,
    message: '公告优先级无效。',
  });
});

const see = async (id: string) => (await fetch(announcementImageUrl(id))).status;
const passDays = (days: number) =>
  service.db.execute(sql`update courseware_files set expires_at = expires_at - make_interval(days => ${days})`);

test('a picture is there for all who may read its announcement, and as long as that stands', async () => {
  const { id } = await uploadAnnouncementImage(classId, new File([new Uint8Array(PIXEL)], 'a.png'));
  const screen = openScreen(service, (await buildDisplay(service.db, classId, homeroom)).credential);
  signInAs(service, colleague); // an <img> names no account
  expect(await see(id)).toBe(404);
  signInAs(service, colleague, accountId);
  await expect(publish({ imageFileId: id })).rejects.toMatchObject({ status: 400 }); // not her own

  signInAs(service, homeroom, accountId);
  await publish({ imageFileId: id });
  await passDays(20);
  await purgeCourseware(service.db);
  for (const reader of [homeroom, colleague]) {
    signInAs(service, reader);
    expect(await see(id)).toBe(200);
  }
  expect((await screen('GET', `images/${id}`)).status).toBe(200);
  signInAs(service, await buildTeacher(service.db));
  expect(await see(id)).toBe(404);

  signInAs(service, homeroom, accountId);
  await expect(deleteCoursewareFile(id)).rejects.toThrow('这张图片正在班级公告中展示，请先撤回通知');
  await retireAnnouncement((await latest())?.id ?? '', crypto.randomUUID());
  expect((await screen('GET', `images/${id}`)).status).toBe(404);
  await purgeCourseware(service.db);
  expect(await latest()).toMatchObject({ status: 'RETIRED', imageFileId: null });
});

test('what is no picture by its bytes is refused in words', async () => {
  const { id } = await uploadAnnouncementImage(classId, new File(['GIF89a'], 'a.png', { type: 'image/png' }));
  await expect(publish({ imageFileId: id })).rejects.toThrow('公告图片仅支持 JPG、PNG 或 WebP。');
});
