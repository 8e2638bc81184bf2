/*
 * Imports a pasted list of a whole building into the dormitory page of one class, then swaps two
 * beds with a finger. The students are read from the API first, so that the list can mix real
 * pupils with strangers. The swap needs the room which the import fills, and is checked again
 * after a reload.
 */
import type { RosterStudent } from '../src/roster/contract.ts';
import { expect, finger, middleOf, signIn, test } from './workbench.ts';

test.use({ withSample: true, hasTouch: true });

test('of the list of a whole building only the class moves; then two beds are swapped by touch', async ({ page }) => {
  await signIn(page, '13800000001');
  await page.goto('/workbench/class/dormitory');
  await expect(page.getByRole('heading', { name: /45 名学生/ })).toBeVisible();
  const classId = new URL(page.url()).searchParams.get('classId');
  const { data } = await (await page.request.get(`/api/kelvo/v1/roster/classes/${classId}/students`)).json();
  const [first, second, third, homebody] = data as [RosterStudent, RosterStudent, RosterStudent, RosterStudent];

  const others = Array.from(
    { length: 600 },
    (_, index) => `2024${1000 + index}\t学生${index}\t7号楼 ${100 + (index % 80)}`,
  );
  // Has the name of a pupil of the class but another student number, so a match by name alone
  // would move the wrong child. With the 600 strangers it makes the 601 lines to be dealt with.
  const namesake = `20249999\t${homebody.fullName}\t7号楼 502`;
  const ours = [first, second, third].map(({ studentNo, fullName }) => `${studentNo}\t${fullName}\t7号楼 501`);
  await page.getByRole('button', { name: '智能导入' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByLabel('智能导入宿舍安排').fill(['学号\t姓名\t宿舍号', ...others, namesake, ...ours].join('\n'));
  await dialog.getByRole('button', { name: '识别文本' }).click();
  await expect(dialog.getByRole('button', { name: '需处理 601 条' })).toBeVisible();
  await dialog.getByRole('button', { name: '导入 3 条有效安排' }).click();
  await expect(dialog).toContainText('成功 3 行（已写入学生档案），失败 0 行');
  await dialog.getByRole('button', { name: '关闭' }).first().click();
  await expect(dialog).toHaveCount(0);

  await expect(page.getByRole('region', { name: '7号楼 502宿舍' })).toHaveCount(0);
  const beds = page.getByRole('region', { name: '7号楼 501宿舍' }).getByRole('button', { name: /号/ });
  const names = [first, second, third].map(({ fullName }) => fullName);
  // A list of texts is compared bed by bed and fixes their number too: three names in order, then
  // one empty bed.
  await expect(beds).toContainText([...names, '空床位']);

  // Scrolling comes before measuring, as the touch points are positions on the screen.
  await beds.last().scrollIntoViewIfNeeded();
  const [from, to] = [await middleOf(beds.nth(0)), await middleOf(beds.nth(2))];
  const touch = await finger(page);
  await touch('touchStart', from);
  await page.waitForTimeout(400); // a finger that rests takes hold
  await touch('touchMove', { x: from.x, y: from.y + 12 });
  await touch('touchMove', to);
  await touch('touchEnd');
  // Beds 0 and 2 change places and bed 1 stays, so for three names the swap equals the reversed
  // list: A, B, C becomes C, B, A.
  const swapped = [...names].reverse();
  await expect(beds).toContainText([...swapped, '空床位']);
  await page.reload();
  await expect(beds).toContainText([...swapped, '空床位']);
});
