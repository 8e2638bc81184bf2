import { type FileHandle, open } from 'node:fs/promises';
import { promisify } from 'node:util';
import { inflateRaw } from 'node:zlib';
import { DOCX, OFFICE, PPTX, XLSX } from '#core/files/office-types.ts';

const KINDS = {
  [DOCX]: 'wordprocessingml.document.main+xml',
  [XLSX]: 'spreadsheetml.sheet.main+xml',
  [PPTX]: 'presentationml.presentation.main+xml',
};

/** Documents that may do something by themselves when they are opened. */
export const WITH_MACROS = 'application/x-office-with-macros';
/** Documents that only open with a password: nobody can look into them. */
export const WITH_PASSWORD = 'application/x-office-with-password';

const ZIP = 'PK\x03\x04';
const COMPOUND = '\xd0\xcf\x11\xe0\xa1\xb1\x1a\xe1';
const LIST_OF_PARTS = '[Content_Types].xml';
const MOST_DIRECTORY = 4 * 1024 * 1024;
const MOST_LIST = 1024 * 1024;

/** What an office document is by its content, or undefined when it is none: its name may say anything. */
export async function officeTypeOf(path: string, firstBytes: Buffer): Promise<string | undefined> {
  const beginning = firstBytes.toString('latin1');
  if (!beginning.startsWith(ZIP) && !beginning.startsWith(COMPOUND)) return undefined;
  const file = await open(path);
  try {
    if (beginning.startsWith(COMPOUND)) return (await isEncrypted(file)) ? WITH_PASSWORD : undefined;
    return await typeOfPackage(file);
  } catch {
    return undefined; // damaged, or made to look like one
  } finally {
    await file.close();
  }
}

async function typeOfPackage(file: FileHandle) {
  const entries = await readDirectory(file);
  const list = entries.find(({ name }) => name === LIST_OF_PARTS);
  if (!list) return undefined;
  const parts = (await readEntry(file, list)).toString('utf8');
  // Some programs, the workbench among them, name types for endings that no part has.
  const hasMacros =
    /<Override[^<>]*macroEnabled|vbaProject/i.test(parts) || entries.some(({ name }) => /vbaProject\.bin$/i.test(name));
  if (hasMacros) return WITH_MACROS;
  return Object.entries(KINDS).find(([, main]) => parts.includes(`${OFFICE}.${main}`))?.[0];
}

interface Entry {
  name: string;
  method: number;
  packedSize: number;
  at: number;
}

async function readAt(file: FileHandle, position: number, length: number) {
  const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, position);
  return buffer.subarray(0, bytesRead);
}

/** A ZIP file ends with the place of its directory. */
async function readDirectory(file: FileHandle): Promise<Entry[]> {
  const { size } = await file.stat();
  const tailLength = Math.min(size, 65_557);
  const tail = await readAt(file, size - tailLength, tailLength);
  const end = tail.lastIndexOf('PK\x05\x06', undefined, 'latin1');
  const length = end < 0 ? 0 : tail.readUInt32LE(end + 12);
  if (length === 0 || length > MOST_DIRECTORY) return [];
  const directory = await readAt(file, tail.readUInt32LE(end + 16), length);
  const entries: Entry[] = [];
  for (let at = 0; at + 46 <= directory.length && directory.readUInt32LE(at) === 0x02014b50; ) {
    const nameLength = directory.readUInt16LE(at + 28);
    entries.push({
      name: directory.toString('utf8', at + 46, at + 46 + nameLength),
      method: directory.readUInt16LE(at + 10),
      packedSize: directory.readUInt32LE(at + 20),
      at: directory.readUInt32LE(at + 42),
    });
    at += 46 + nameLength + directory.readUInt16LE(at + 30) + directory.readUInt16LE(at + 32);
  }
  return entries;
}

async function readEntry(file: FileHandle, { method, packedSize, at }: Entry): Promise<Buffer> {
  const head = await readAt(file, at, 30);
  const begin = at + 30 + head.readUInt16LE(26) + head.readUInt16LE(28);
  const packed = await readAt(file, begin, Math.min(packedSize, MOST_LIST));
  return method === 0 ? packed : promisify(inflateRaw)(packed, { maxOutputLength: MOST_LIST });
}

/** A protected document lies in a container of the old format, under this name. */
async function isEncrypted(file: FileHandle) {
  const name = Buffer.from('EncryptedPackage', 'utf16le');
  let rest = Buffer.alloc(0);
  for await (const chunk of file.createReadStream({ autoClose: false, highWaterMark: 256 * 1024 })) {
    const bytes = Buffer.concat([rest, chunk]);
    if (bytes.includes(name)) return true;
    rest = bytes.subarray(-name.length);
  }
  return false;
}
