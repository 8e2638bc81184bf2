// Imports a list of 10,000 students as a teacher does, and says how long each step took and how long the page was ever
// blocked:  node scripts/measure-import.mjs http://127.0.0.1:4173 session=…
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from '@playwright/test';
import { writeWorkbook } from '../src/roster/model/import/spreadsheets.mjs';

const ROWS = 10_000;
// Numbers that no former run has used, and that a spreadsheet still keeps whole.
const first = Math.floor(Date.now() / 1000) * 100_000;
const [origin, cookie] = process.argv.slice(2);
const HEADER = ['学号', '姓名', '性别', '成绩分组', '学生住宿类型', '宿舍号', '班级职务'];
const student = (index) => [
  first + index,
  `学生${index}`,
  index % 2 ? '男' : '女',
  'ABC'[index % 3],
  index % 3 ? '走读生' : '内宿生',
  index % 3 ? '' : `3号楼 ${100 + (index % 400)}`,
  index % 25 ? '' : '班长、学习委员',
];

const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium' });
const context = await browser.newContext({ viewport: { width: 1366, height: 768 }, locale: 'zh-CN' });
const [name, ...value] = cookie.split('=');
await context.addCookies([{ name, value: value.join('='), url: origin }]);
const page = await context.newPage();
await page.addInitScript(() => {
  window.longestTask = 0;
  new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries()) window.longestTask = Math.max(window.longestTask, duration);
  }).observe({ type: 'longtask' }); // reported from 50 ms on
});

async function measure(step, act, done) {
  await page.evaluate(() => {
    window.longestTask = 0;
  });
  const from = performance.now();
  await act();
  await done();
  const took = performance.now() - from;
  await page.waitForTimeout(300);
  const blocked = await page.evaluate(() => window.longestTask);
  const longest = blocked ? `${Math.round(blocked)} ms` : 'under 50 ms';
  console.log(`${step.padEnd(12)} ${(took / 1000).toFixed(2).padStart(6)} s   longest block of the page ${longest}`);
}

const name10k = `大年级${Date.now() % 100_000}`;
const made = await context.request.post(`${origin}/api/kelvo/v1/roster/classes`, {
  data: { name: name10k, code: `2026-${name10k}` },
});
const { data } = await made.json();
await page.goto(`${origin}/workbench/class/roster?classId=${data.id}&manage=roster`);
await page.getByRole('tab', { name: '上传文件' }).click();
const folder = await mkdtemp(join(tmpdir(), 'kelan-import-'));
const file = join(folder, '名单.xlsx');
const rows = [HEADER, ...Array.from({ length: ROWS }, (_, index) => student(index))];
await writeFile(file, writeWorkbook([{ name: '名单', rows }]));
const button = (label) => page.getByRole('button', { name: label });

console.log(`\nimport of ${ROWS} students`);
await measure(
  'read',
  async () => {
    const choosing = page.waitForEvent('filechooser');
    await button('点击选择，或把文件拖到这里').click();
    await (await choosing).setFiles(file);
  },
  () => page.getByText(`${ROWS} 行`, { exact: true }).waitFor(),
);
await measure(
  'check',
  () => button('下一步：预检并查看结果').click(),
  () => page.getByText(`新建 ${ROWS}`).waitFor(),
);
await measure(
  'import',
  () => button('确认导入有效行').click(),
  () => page.getByRole('dialog').waitFor({ state: 'detached', timeout: 60_000 }),
);
await browser.close();
await rm(folder, { recursive: true });
