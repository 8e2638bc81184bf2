import { expect, test, vi } from 'vitest';
import { buildTeacher, signInAs } from '#core/service/testing.ts';
import { PIXEL, runTestService } from '#service/testing.ts';
import { readAvatarPreference, writeAvatarPreference } from '../client/avatar-preference.ts';
import {
  fetchStudentAvatar,
  fetchStudentPhoto,
  saveStudentAvatarSettings,
  uploadStudentAvatar,
} from '../client/student-avatar.ts';
import { syncStudentAvatar } from '../client/sync-student-avatar.ts';
import { buildClass, buildStudent } from './testing.ts';

const service = runTestService();

/** What a browser keeps by itself. A second call is another device. */
function openBrowser() {
  const kept = new Map<string, string>();
  const localStorage = {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => kept.set(key, value),
  };
  vi.stubGlobal('window', Object.assign(new EventTarget(), { localStorage }));
}

async function buildFaces(count: number) {
  const { db } = service;
  const teacher = await buildTeacher(db);
  const classId = await buildClass(db, teacher.accountId, teacher);
  signInAs(service, teacher);
  openBrowser();
  return Promise.all(Array.from({ length: count }, () => buildStudent(db, teacher.accountId, classId)));
}

test('fifty faces are asked for in one request, and a stranger gets none', async () => {
  const studentIds = await buildFaces(50);
  const fetch = vi.spyOn(globalThis, 'fetch');
  const odd = fetchStudentAvatar('unknown').catch(() => null);
  await Promise.all([odd, ...studentIds.map(fetchStudentAvatar)]);
  expect(fetch).toHaveBeenCalledTimes(1);
  signInAs(service, await buildTeacher(service.db));
  await expect(fetchStudentAvatar(studentIds[0] ?? '')).rejects.toThrow('学生头像读取失败');
});

test('the last choice wins on every device', async () => {
  const [studentId = ''] = await buildFaces(1);
  await saveStudentAvatarSettings(studentId, { randomSeed: 'first' });
  openBrowser();
  writeAvatarPreference(studentId, { randomSeed: 'older' });
  await syncStudentAvatar(studentId);
  expect(readAvatarPreference(studentId).randomSeed).toBe('first');
});

test('what only the browser kept, photos too, moves to the service once', async () => {
  const [studentId = ''] = await buildFaces(1);
  writeAvatarPreference(studentId, { customAvatarUrl: `data:image/png;base64,${PIXEL.toString('base64')}` });
  await syncStudentAvatar(studentId);
  const { customAvatarUrl, useRealAvatar } = readAvatarPreference(studentId);
  expect(useRealAvatar).toBe(true);
  const photo = await fetchStudentPhoto(customAvatarUrl ?? '');
  expect([photo.type, photo.size]).toEqual(['image/png', PIXEL.length]);
});

test('a refused choice gives every avatar its former face back', async () => {
  const [studentId = ''] = await buildFaces(1);
  await saveStudentAvatarSettings(studentId, { randomSeed: 'kept' });
  signInAs(service, null);
  await expect(saveStudentAvatarSettings(studentId, { randomSeed: 'lost' })).rejects.toThrow('学生头像保存失败');
  expect(readAvatarPreference(studentId).randomSeed).toBe('kept');
});

test.each([
  ['a page that calls itself a picture', new Blob(['<script>'], { type: 'image/png' }), '学生头像上传失败'],
  ['a drawing', new Blob(['<svg/>'], { type: 'image/svg+xml' }), '学生头像仅支持 PNG、JPG 或 WebP'],
  ['nothing', new Blob([], { type: 'image/png' }), '学生头像不得超过 1.5 MB'],
  ['a byte too much', new Blob([new Uint8Array(1_500_001)], { type: 'image/png' }), '学生头像不得超过 1.5 MB'],
])('%s is no photo', async (_, file, message) => {
  const [studentId = ''] = await buildFaces(1);
  await expect(uploadStudentAvatar(studentId, file)).rejects.toThrow(message);
});
