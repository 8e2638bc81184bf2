/*
 * Builds a workbook with the scores of twelve classes, imports it as the teacher of one of them,
 * and follows a score to the page that families see. The import runs twice, to show that the
 * second finds nothing new. Expected counts are derived from the number of pupils, and the score
 * looked for at home from the formula that fills the rows.
 */
import { writeWorkbook } from '../src/roster/model/import/spreadsheets.mjs';
import { expect, signIn, test } from './workbench.ts';

test.use({ withSample: true });

const SUBJECTS = ['语文', '数学', '英语', '物理', '生物', '历史', '地理', '道德与法治', '体育'];

test("of the sheet of a whole year a teacher gets her class's scores, once, and the families see them", async ({
  page,
}) => {
  test.slow(); // nine subjects, each with requests of its own
  await signIn(page, '13800000001');
  // Takes the payload out of the answer's "data" field.
  const read = async (path: string) => (await (await page.request.get(`/api/kelvo/v1/roster/${path}`)).json()).data;
  const classes: { id: string; name: string }[] = await read('classes');
  const classId = classes.find(({ name }) => name === '初二3班')?.id;
  const students: { id: string; studentNo: string; fullName: string }[] = await read(`classes/${classId}/students`);
  // Class 3 keeps its real pupils. The other eleven borrow their names under invented numbers,
  // class 1 starting at 20250101, so names alone can't tell whose score it is.
  const inClass = (classNumber: number) =>
    classNumber === 3
      ? students
      : students.map(({ fullName }, index) => ({ fullName, studentNo: 202_500_01 + classNumber * 100 + index }));
  // Each row holds class, number and name, nine pairs of score and rank, and a last 60 under a
  // second sports heading. The first pupil gets 70 + (0 + 1) % 30 = 71 in mathematics, the score
  // looked for at home.
  const rows = Array.from({ length: 12 }, (_, index) => index + 1).flatMap((classNumber) =>
    inClass(classNumber).map(({ studentNo, fullName }, index) => [
      `初二${classNumber}班`,
      studentNo,
      fullName,
      ...SUBJECTS.flatMap((_, subject) => [70 + ((index + subject) % 30), index + 1]),
      60,
    ]),
  );
  // Sports stands here twice, once from the list of subjects and once at the end, which makes the
  // dialog ask for a column.
  const header = ['班级', '学号', '姓名', ...SUBJECTS.flatMap((subject) => [subject, `${subject}排名`]), '体育'];
  const sheet = {
    name: '初二期末考试.xlsx',
    mimeType: 'application/vnd.ms-excel',
    buffer: Buffer.from(writeWorkbook([{ name: '年级', rows: [header, ...rows] }])),
  };

  await page.goto(`/workbench/data/grades?classId=${classId}`);
  const dialog = page.getByRole('dialog', { name: '导入成绩' });
  async function check() {
    await page.getByRole('button', { name: '导入成绩' }).click();
    await dialog.locator('input[type=file]').setInputFiles(sheet);
    await expect(dialog).toContainText('体育有多列成绩，请选择要导入的一列。');
    await dialog.getByLabel('体育成绩列').selectOption('体育');
    await dialog.getByRole('button', { name: '预检' }).click();
  }
  // One score per pupil and subject: a class of 45 would give 405, while counting the whole year
  // would give twelve times that.
  const expected = students.length * SUBJECTS.length;
  const afterEachSubject = { timeout: 20_000 };
  await check();
  await expect(dialog).toContainText(`可导入 ${expected} · 新建学生 0 · 更新 0 · 冲突 0`, afterEachSubject);
  await dialog.getByRole('checkbox', { name: /我已核对匹配结果/ }).check();
  await dialog.getByRole('button', { name: `确认导入 ${expected} 条` }).click();
  await expect(dialog).toContainText(`写入成绩 ${expected} 条`, afterEachSubject);
  await dialog.getByRole('button', { name: '关闭' }).last().click();

  await page.reload();
  await check();
  // The same file once more: every score is already stored, so none is left to import.
  await expect(dialog).toContainText('可导入 0', afterEachSubject);
  await dialog.getByRole('button', { name: '关闭' }).last().click();

  await page.getByRole('tab', { name: /考试管理/ }).click();
  const exam = page.getByRole('row', { name: /初二期末考试.*数学/ });
  await expect(exam).toContainText(`${students.length} 条`);
  // Fetches the family page anew at each call, so the answer is never one from before the
  // publication.
  const seenAtHome = async () => {
    const home = await page.request.get(`/dev/homework?student=${students[0]?.id}`);
    return (await home.text()).includes('初二期末考试 · 数学：71 / 100');
  };
  // Imported scores stay hidden until they are published; without this check the later one could
  // pass for the wrong reason.
  expect(await seenAtHome()).toBe(false);
  await exam.getByRole('button', { name: '私密发布' }).click();
  await page.getByRole('button', { name: '确认私密发布' }).click();
  await expect(exam).toContainText('已私密发布');
  expect(await seenAtHome()).toBe(true);
});
