import { createHash } from 'node:crypto';
import { CFB, utils, write } from '@e965/xlsx';
import { expect, test } from 'vitest';
import { delimiterOf } from './delimited-text.ts';
import { parsePastedTable } from './pasted-table.ts';
import { readWorkbook, writeWorkbook } from './spreadsheets.mjs';
import { buildSheets, readFileRows } from './tabular-file.ts';
import { DEFAULT_TABULAR_LIMITS, type TabularLimits } from './tabular-sheet.ts';

type Rows = (string | number | null)[][];

function workbook(sheets: Record<string, Rows>, bookType: 'xlsx' | 'biff8' = 'xlsx', merges: string[] = []) {
  const book = utils.book_new();
  for (const [name, rows] of Object.entries(sheets)) {
    const sheet = utils.aoa_to_sheet(rows);
    sheet['!merges'] = merges.map(utils.decode_range);
    utils.book_append_sheet(book, sheet, name);
  }
  return new Uint8Array(write(book, { type: 'array', bookType }));
}

async function readFile(bytes: Uint8Array, name = '名单.xlsx', limits?: Partial<TabularLimits>) {
  return buildSheets(await readFileRows({ name, bytes }, readWorkbook), { ...DEFAULT_TABULAR_LIMITS, ...limits });
}
const readText = async (text: string, name = '名单.csv') => (await readFile(new TextEncoder().encode(text), name))[0];
const paste = async (text: string) => (await parsePastedTable(text)).sheets[0];

/** GB18030 for the few characters that the tests need. */
const GB18030: Record<string, number[]> = {
  学: [0xd1, 0xa7],
  号: [0xba, 0xc5],
  姓: [0xd0, 0xd5],
  名: [0xc3, 0xfb],
  孙: [0xcb, 0xef],
  逸: [0xd2, 0xdd],
};
const toGb18030 = (text: string) =>
  Uint8Array.from([...text].flatMap((character) => GB18030[character] ?? [character.charCodeAt(0)]));

test.each(['xlsx', 'biff8'] as const)(
  "the office's list is read (%s): title, merged cells, long numbers",
  async (type) => {
    const rows: Rows = [
      ['初二3班学生名单'],
      ['学号', '姓名', null, '宿舍号'],
      [202601010001, '陈思远', '男', '301'],
      [202601010002, '孙 逸', '女', null],
      [],
      [202601010003, '李希文', '女', '302'],
      ['合计', 3],
      ['备注：请于周五前核对'],
    ];
    const [sheet] = await readFile(workbook({ 名单: rows }, type, ['A1:D1', 'D3:D4', 'A8:D8']));
    expect(sheet).toMatchObject({
      name: '名单',
      headers: ['学号', '姓名', '第3列', '宿舍号'],
      originalRowNumbers: [3, 4, 5],
    });
    expect(sheet?.records.map((record) => Object.values(record).join())).toEqual([
      '202601010001,陈思远,男,301',
      '202601010002,孙 逸,女,301',
      '202601010003,李希文,女,302',
    ]);
  },
);

test.each([
  [
    [
      ['学号', '姓名', '基本信息', null, '住宿', null],
      [null, null, '性别', '生日', '类型', '宿舍号'],
      ['1', '孙逸', '女', '2012-03-18', '住校', '301'],
    ],
    ['A1:A2', 'B1:B2', 'C1:D1', 'E1:F1'],
    ['学号', '姓名', '性别', '生日', '住宿', '宿舍号'],
  ],
  [
    [
      ['考号', '姓名', '语文', null, '数学', null],
      [null, null, '分数', '班次', '分数', '班次'],
      ['1', '孙逸', '110', '3', '98', '12'],
    ],
    ['A1:A2', 'B1:B2', 'C1:D1', 'E1:F1'],
    ['考号', '姓名', '语文分数', '语文班次', '数学分数', '数学班次'],
  ],
  [
    [
      ['序号', '学生', null, null, '班级职务'],
      [null, '学号', '姓名', '性别', null],
      ['1', '1', '孙逸', '女', '班长'],
    ],
    ['A1:A2', 'B1:D1', 'E1:E2'],
    ['序号', '学号', '姓名', '性别', '班级职务'],
  ],
  [
    [
      [null, null, '语文', null, '数学', null, null],
      ['学号', '姓名', '名次', '成绩', '名次', '成绩', '备注'],
      ['1', '孙逸', '3', '110', '12', '98', '好'],
    ],
    ['C1:D1', 'E1:F1'],
    ['学号', '姓名', '语文名次', '语文成绩', '数学名次', '数学成绩', '备注'],
  ],
  [
    [
      ['学号', '姓名', '语', '音乐'],
      [null, null, '成绩', '成绩'],
      ['1', '孙逸', '110', '98'],
    ],
    ['A1:A2', 'B1:B2'],
    ['学号', '姓名', '语文成绩', '音乐成绩'],
  ],
  [
    [
      ['学号', '姓名', '各科成绩', null, '名次', null],
      [null, null, '语文', '数学', '班级', '年级'],
      ['1', '孙逸', '110', '98', '3', '12'],
    ],
    ['A1:A2', 'B1:B2', 'C1:D1', 'E1:F1'],
    ['学号', '姓名', '语文', '数学', '班级名次', '年级名次'],
  ],
  [
    [
      ['学号', '姓名', '文科', null, null, null, '理科', null],
      [null, null, '语文', null, '英语', null, '数学', null],
      [null, null, '成绩', '名次', '成绩', '名次', '成绩', '名次'],
      ['1', '孙逸', '110', '3', '98', '12', '88', '5'],
    ],
    ['A1:A3', 'B1:B3', 'C1:F1', 'G1:H1'],
    ['学号', '姓名', '语文成绩', '语文名次', '英语成绩', '英语名次', '数学成绩', '数学名次'],
  ],
])(
  'columns that several rows name together keep their names, out of a file and pasted',
  async (rows, merges, headers) => {
    const pasted = rows.map((row) => row.join('\t')).join('\n');
    const tables = [(await readFile(workbook({ 名单: rows }, 'xlsx', merges)))[0], await paste(pasted)];
    for (const table of tables) expect(table).toMatchObject({ headers, originalRowNumbers: [rows.length] });
  },
);

const joined = async (text: string) =>
  [await readText(text.replaceAll(' ', ',')), await paste(text.replaceAll(' ', '\t'))].map((sheet) => [
    sheet?.headers.join(' '),
    ...(sheet?.records.map((record) => Object.values(record).join(' ').trim()) ?? []),
  ]);

test.each([
  [
    '学号 姓名 英语  学号 姓名 英语\n1 孙逸 90  3 沈清 70\n2 陈思远 80',
    ['学号 姓名 英语 第4列', '1 孙逸 90', '2 陈思远 80', '3 沈清 70'],
  ],
  [
    // The same class under each subject, by rank.
    '语文   数学\n学号 姓名 成绩 学号 姓名 成绩\n1 孙逸 90 2 陈思远 99\n2 陈思远 80 1 孙逸 70\n   3 沈清 60',
    ['学号 姓名 语文成绩 数学成绩', '1 孙逸 90 70', '2 陈思远 80 99', '3 沈清  60'],
  ],
  [
    '初二3班语文成绩表   初二3班语文成绩表\n学号 姓名 成绩 学号 姓名 成绩\n1 孙逸 90 2 孙逸 99',
    ['学号 姓名 语文成绩', '1 孙逸 90', '2 孙逸 99'],
  ],
  [
    '姓名 语文 名次 姓名 数学 名次\n孙逸 90 1 陈思远 80 1\n陈思远 70 2 孙逸 60 2',
    ['姓名 语文 名次 数学', '孙逸 90 1 60', '陈思远 70 2 80'],
  ],
  ['序号 姓名 英语 姓名 英语\n1 孙逸 90 陈思远 80', ['姓名 英语', '孙逸 90', '陈思远 80']],
  ['姓名 性别 姓名 电话\n孙逸 女 孙建国 139', ['姓名 性别 姓名 (2) 电话', '孙逸 女 孙建国 139']],
])('blocks beside each other are one list, and a child printed twice is one: %j', async (text, expected) => {
  for (const list of await joined(text)) expect(list).toEqual(expected);
});

test('a first student without number and name is not taken for a part of the header', async () => {
  expect((await paste('学号\t姓名\t性别\t\n\t\t男\t走读\n2\t孙逸\t女\t'))?.records).toHaveLength(2);
});

test('a score is the number in its cell; who somebody is stays as it is shown', async () => {
  const sheet = utils.aoa_to_sheet([['成绩表'], [], ['学号', '班级', '姓名', '数学', '得分率']]);
  const cells = {
    A4: [7, '000'],
    B4: [3.1, '0.00'],
    C4: ['孙逸'],
    D4: [92.5, '0_ '],
    E4: [0.925, '0.0%'],
    A5: [8],
    D5: [85.333333333, '0'],
  };
  for (const [address, [v, z]] of Object.entries(cells))
    sheet[address] = { t: typeof v === 'number' ? 'n' : 's', v, z };
  sheet['!ref'] = 'A1:E5';
  const book = utils.book_new(sheet, '成绩');
  const rows = await readFileRows({ name: '成绩.xlsx', bytes: write(book, { type: 'buffer' }) }, readWorkbook);
  const read = (isOfScores: boolean) => buildSheets(rows, DEFAULT_TABULAR_LIMITS, isOfScores)[0];
  expect(read(true)).toMatchObject({ originalRowNumbers: [3, 4], sheetRowNumbers: [4, 5] });
  const scores = (isOfScores: boolean) => read(isOfScores)?.records.map((record) => Object.values(record).join(' '));
  expect(scores(true)).toEqual(['007 3.10 孙逸 92.5 92.5%', '8   85.333 ']);
  expect(scores(false)).toEqual(['007 3.10 孙逸 93 92.5%', '8   85 ']);
});

test('CSV is read in the encodings that programs write, its cells as text', async () => {
  const csv = '学号,姓名\r\n0012,"孙\n逸"\r\n3,"孙""逸"\r\n4,"孙逸';
  const utf16 = Uint8Array.from([
    0xff,
    0xfe,
    ...[...csv].flatMap((c) => [c.charCodeAt(0) & 255, c.charCodeAt(0) >> 8]),
  ]);
  const texts = [new TextEncoder().encode(csv), new TextEncoder().encode(`\ufeff${csv}`), utf16, toGb18030(csv)];
  for (const bytes of texts) {
    expect((await readFile(bytes, '名单.CSV'))[0]?.records).toEqual([
      { 学号: '0012', 姓名: '孙 逸' },
      { 学号: '3', 姓名: '孙"逸' },
      { 学号: '4', 姓名: '"孙逸' },
    ]);
  }
});

test('numbers that an export guards against spreadsheets are read as they are', async () => {
  const csv = `学号,学籍号,准考证号,姓名\n="0012","=""330106""",'2026,孙逸\n13\t,14\t,'A1,陈思远\t`;
  expect((await readText(csv))?.records.map((record) => Object.values(record).join())).toEqual([
    '0012,330106,2026,孙逸',
    "13,14,'A1,陈思远",
  ]);
});

test('what old systems call XLS is read too: a web page, a text, a file from before Unicode', async () => {
  const page = '<table><tr><td>学号</td><td>姓名</td></tr><tr><td>0012</td><td>孙逸</td></tr></table>';
  const student = [{ 学号: '0012', 姓名: '孙逸' }];
  expect((await readText(page, '名单.xls'))?.records).toEqual(student);
  expect((await readText('学号\t姓名\n0012\t孙逸', '名单.xls'))?.records).toEqual(student);

  const record = (id: number, content: number[]) => [id & 255, id >> 8, content.length, 0, ...content];
  const label = (row: number, column: number, text: string) => {
    const bytes = toGb18030(text);
    return record(0x204, [row, 0, column, 0, 0, 0, bytes.length, 0, ...bytes]);
  };
  const cells = [label(0, 0, '学号'), label(0, 1, '姓名'), label(1, 0, '0012'), label(1, 1, '孙逸')];
  const old = [...record(0x809, [0, 5, 16, 0, 0, 0, 0, 0]), ...cells.flat(), ...record(0x0a, [])];
  expect((await readFile(Uint8Array.from(old), '名单.xls'))[0]?.records).toEqual(student);
});

test('the first student is not taken for a header, nor a number that lost its last digits for a whole one', async () => {
  const [sheet] = await readFile(
    workbook({
      名单: [
        [1, '陈思远'],
        [2, '孙逸'],
      ],
    }),
  );
  expect(sheet).toMatchObject({ headers: ['第1列', '第2列'], originalRowNumbers: [1, 2] });

  const book = utils.book_new();
  const long = { t: 'n', v: 3.3010620120318e17, z: '0' };
  utils.book_append_sheet(
    book,
    utils.aoa_to_sheet([
      ['学籍号', '姓名'],
      [long, '孙逸'],
    ]),
  );
  expect((await readFile(write(book, { type: 'buffer' })))[0]?.records[0]?.学籍号).toBe('3.30106E+17');
});

test('columns keep apart: repeated, blank, beyond the header, with names of the language itself', async () => {
  const headers = ['姓名', '姓名', '姓名 (2)', '学号', '学 号', '', '__proto__', 'constructor'];
  const [sheet] = await readFile(workbook({ 名单: [headers, ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h', 'i']] }));
  expect(sheet?.headers).toEqual([
    ...['姓名', '姓名 (2)', '姓名 (2) (2)', '学号', '学 号 (2)', '第6列', '__proto__', 'constructor', '第9列'],
  ]);
  expect(sheet?.headers.map((header) => sheet.records[0]?.[header]).join('')).toBe('abcdefghi');
});

test('a file past its limits is refused in words, and one far cell costs nothing', async () => {
  const sheets = (count: number) =>
    workbook(Object.fromEntries(Array.from({ length: count }, (_, index) => [`表${index}`, [['姓名'], ['孙逸']]])));
  expect(await readFile(sheets(20))).toHaveLength(20);
  await expect(readFile(sheets(21))).rejects.toThrow('一个文件最多支持 20 个工作表。');
  await expect(readFile(sheets(11), '名单.xlsx', { maxSheets: 10 })).rejects.toThrow('一个文件最多支持 10 个工作表。');
  const students = (count: number) => `姓名\n${'孙逸\n'.repeat(count)}`;
  expect((await readText(students(10_001)))?.records).toHaveLength(10_001);
  await expect(readText(students(10_002))).rejects.toThrow('工作表"Sheet1"最多支持 10001 条数据。');
  await expect(readText(`姓名${','.repeat(4096)}\n孙逸`)).rejects.toThrow('工作表"Sheet1"最多支持 4096 列。');
  await expect(readText(`姓名\n${'逸'.repeat(513)}`)).rejects.toThrow('工作表"Sheet1"存在超过 512 个字符的单元格。');
  await expect(readFile(workbook({ 空表: [['学号', '姓名']] }))).rejects.toThrow('文件中没有可导入的数据表。');

  const locked = CFB.utils.cfb_new();
  for (const part of ['/EncryptionInfo', '/EncryptedPackage']) CFB.utils.cfb_add(locked, part, Buffer.alloc(8));
  await expect(readFile(CFB.write(locked, { type: 'buffer' }))).rejects.toThrow('文件设有密码');

  const whole = workbook({ 名单: [['姓名'], ['孙逸']] });
  await expect(readFile(whole.slice(0, whole.length / 2))).rejects.toThrow('文件已损坏或没有下载完整');

  const oneFarCell = CFB.read(workbook({ 名单: [['姓名'], ['孙逸']] }), { type: 'array' });
  const sheet = CFB.find(oneFarCell, '/xl/worksheets/sheet1.xml');
  const row = '<row r="200000"><c r="ZZ200000"><v>1</v></c></row></sheetData>';
  sheet.content = Buffer.from(Buffer.from(sheet.content).toString().replace('</sheetData>', row));
  const started = performance.now();
  const far = CFB.write(oneFarCell, { type: 'buffer', fileType: 'zip' });
  expect((await readFile(far))[0]?.records).toHaveLength(2);
  expect(performance.now() - started).toBeLessThan(2_000);
});

test('cells copied out of a spreadsheet stay with their student', async () => {
  const text =
    '\t"学号\n(必填)"\t姓名\t备注\r\n1\t20260101\t孙逸\t"会""弹琴""\n和唱歌"\r\n\r\n2\t20260102\t陈"思远\t""\r\n';
  const sheet = await paste(text);
  expect(sheet).toMatchObject({ headers: ['第1列', '学号 (必填)', '姓名', '备注'], originalRowNumbers: [2, 3] });
  expect(sheet?.records.map((record) => Object.values(record))).toEqual([
    ['1', '20260101', '孙逸', '会"弹琴" 和唱歌'],
    ['2', '20260102', '陈"思远', '""'],
  ]);
  const openQuote = '学号\t姓名\t备注\n1\t孙逸\t"优秀\n2\t陈思远\t良好"\n3\t李希文\t';
  expect((await paste(openQuote))?.records).toHaveLength(3);
});

test.each([
  ['a;b;"x, y"', ';'],
  ['a,b,c;d;e', ','],
  ['初二3班\n学号|姓名', '|'],
])('the separator of %j is found', (text, delimiter) => {
  expect(delimiterOf(text.split('\n'))).toBe(delimiter);
});

test('text is read with and without a header, and out of the JSON of a chat assistant', async () => {
  expect(await paste('20260101\t孙逸\t男')).toMatchObject({
    records: [{ 学号: '20260101', 姓名: '孙逸', 性别: '男', 班级职务: '' }],
    originalRowNumbers: [1],
  });
  expect(await paste('初二3班名单\n\n学号,姓名,备注\n1,孙逸,"唱歌, 弹琴"')).toMatchObject({
    records: [{ 学号: '1', 姓名: '孙逸', 备注: '唱歌, 弹琴' }],
    originalRowNumbers: [3],
  });
  const objects = await paste(
    '整理如下：\n```json\n[{"学号": 330106201203181234, "姓名": " 孙逸 "}, null, {"均分": 0.30000000000000004}]\n```\n还需要别的吗？',
  );
  expect(objects?.records).toEqual([
    { 学号: '330106201203181234', 姓名: '孙逸', 均分: '' },
    { 学号: '', 姓名: '', 均分: '0.30000000000000004' },
  ]);
  expect((await parsePastedTable('[["孙逸", 301]]', {}, 'dormitory')).sheets[0]?.records).toEqual([
    { 姓名: '孙逸', 宿舍号: '301' },
  ]);
});

test.each([
  ['座号\t姓名\t性别\t身份证号\n1\t孙逸\t女\t330106', ['座号', '姓名', '性别', '身份证号'], 1],
  ['考生号\t学生\t语文\n1\t孙逸\t90', ['考生号', '学生', '语文'], 1],
  ['序号,学生姓名*\n1,孙逸', ['序号', '学生姓名*'], 1],
  ['座号\t姓名\t座号\t姓名\n1\t孙逸\t2\t沈清', ['座号', '姓名'], 2],
  ['初二3班学生姓名表\n座号\t姓名\n1\t孙逸', ['座号', '姓名'], 1],
  ['[["座号", "姓名"], [1, "孙逸"]]', ['座号', '姓名'], 1],
  ['1\t名可名\t男\n2\tName Li\t女\n3\t孙逸\t名字待核对', ['学号', '姓名', '性别'], 3],
])('the header of %j names the columns, and no student is taken for one', async (text, headers, students) => {
  const sheet = await paste(text);
  expect(sheet?.headers.slice(0, headers.length)).toEqual(headers);
  expect(sheet?.records).toHaveLength(students);
});

test.each([
  ['学号 姓名\n1 孙逸\n2　王一诺 ', ['1 孙逸', '2 王一诺']],
  ['初二3班 10月\n学号， 姓名\n1，孙 逸\n2，', ['1 孙 逸', '2 ']],
  // Taken apart, 王 would be the name, and 女 that of 李希文.
  ['学号 姓名 性别\n1 王 伟 男\n2 李希文\n3 孙逸 女', ['1 王 伟 男 ', '2 李希文 ', '3 孙逸']],
  ['学号,姓名\n1,Li Na', ['1 Li Na']],
])('of a list typed without tabs, as %j, each line has its own cells or none', async (text, students) => {
  const sheet = await paste(text);
  expect(sheet?.records.map((record) => `${record.学号} ${record.姓名}`)).toEqual(students);
});

test.each([
  ['[学号 姓名]', 'JSON 格式无效，请复制完整的 JSON 数组。'],
  ['[]', 'JSON 数组中没有可导入的数据。'],
  ['["孙逸"]', 'JSON 数组必须由对象或数组组成。'],
  [' \n', '粘贴文本中没有可导入的数据。'],
  ['学号\t姓名', '粘贴文本中无可导入数据。'],
])('the text %j is refused in words', async (text, message) => {
  await expect(parsePastedTable(text)).rejects.toThrow(message);
});

test('pasted text has the limits of a file', async () => {
  await expect(parsePastedTable('1\t孙逸\n'.repeat(10_002))).rejects.toThrow('粘贴文本最多支持 10001 条数据。');
});

test('the fingerprint is that of the source as it came', async () => {
  const digest = (content: string) => createHash('sha256').update(content).digest('hex');
  for (const text of ['1\t孙逸', ' 1\t孙逸', `1\t${'孙'.repeat(100)}`]) {
    expect((await parsePastedTable(text)).fingerprint).toBe(digest(text));
  }
});

test('a sheet may be named after a class', async () => {
  const [sheet] = await readFile(writeWorkbook([{ name: '高一/1班', rows: [['姓名'], ['孙逸']] }]));
  expect(sheet).toMatchObject({ name: '高一 1班', records: [{ 姓名: '孙逸' }] });
});
