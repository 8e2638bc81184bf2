import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { CFB, utils, writeXLSX } from '@e965/xlsx';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { officeTypeOf, WITH_MACROS, WITH_PASSWORD } from './office-file.ts';

let folder = '';
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'kelan-office-'));
});
afterAll(() => rm(folder, { recursive: true, force: true }));

const MAIN = 'application/vnd.openxmlformats-officedocument.';
const MACROS = 'application/vnd.ms-word.document.macroEnabled.main+xml';

function pack(parts: Record<string, string>, fileType: 'zip' | 'cfb' = 'zip') {
  const container = CFB.utils.cfb_new();
  for (const [name, text] of Object.entries(parts)) CFB.utils.cfb_add(container, `/${name}`, Buffer.from(text));
  return Buffer.from(CFB.write(container, { type: 'buffer', fileType, compression: true } as never) as Uint8Array);
}
const withMain = (type: string, more = {}) =>
  pack({ '[Content_Types].xml': `<Types><Override ContentType="${type}"/></Types>`, ...more });

test.each([
  ['a document', withMain(`${MAIN}wordprocessingml.document.main+xml`), `${MAIN}wordprocessingml.document`],
  ['a sheet', withMain(`${MAIN}spreadsheetml.sheet.main+xml`), `${MAIN}spreadsheetml.sheet`],
  [
    'a sheet that the workbench wrote',
    writeXLSX({ SheetNames: ['表'], Sheets: { 表: utils.aoa_to_sheet([['事项']]) } }, { type: 'buffer' }),
    `${MAIN}spreadsheetml.sheet`,
  ],
  ['slides', withMain(`${MAIN}presentationml.presentation.main+xml`), `${MAIN}presentationml.presentation`],
  ['a document with macros', withMain(MACROS), WITH_MACROS],
  [
    'macros that the list of parts hides',
    withMain(`${MAIN}wordprocessingml.document.main+xml`, { 'word/vbaProject.bin': 'x' }),
    WITH_MACROS,
  ],
  ['a document with a password', pack({ EncryptionInfo: 'x', EncryptedPackage: 'x' }, 'cfb'), WITH_PASSWORD],
  ['a document of the old format', pack({ WordDocument: 'x' }, 'cfb'), undefined],
  ['any other archive', pack({ 'index.html': '<script>' }), undefined],
  ['a list of parts that never end', pack({ '[Content_Types].xml': '<Override '.repeat(100_000) }), undefined],
  ['half a document', withMain(`${MAIN}spreadsheetml.sheet.main+xml`).subarray(0, 60), undefined],
  ['a program', Buffer.from('MZ and so on'), undefined],
])('%s', async (_, bytes, type) => {
  const path = join(folder, 'file');
  await writeFile(path, bytes);
  expect(await officeTypeOf(path, (await readFile(path)).subarray(0, 16))).toBe(type);
});
