import { inflateRawSync } from 'node:zlib';
import { CFB } from '@e965/xlsx';

/** More than the largest school lists, and than what programs write around it. A file of a megabyte can hold any amount. */
const MOST_CELLS = 1_000_000;
const MOST_BYTES = 100 * 1024 * 1024;

const [END, ENTRY, LOCAL] = [0x06054b50, 0x02014b50, 0x04034b50];
const [STORED, DEFLATED] = [0, 8];
const IN_EXTRA_FIELD = 0xffffffff;

/**
 * A spreadsheet as an archive in which nothing is packed, or an error when it would be too large. The sizes are added up
 * as the file names them, before anything is unpacked, and as they turn out while it is. Pictures are left out.
 * @param {Uint8Array} bytes
 * @returns {Uint8Array}
 */
export function unpack(bytes, mostBytes = MOST_BYTES) {
  const archive = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const entries = listEntries(archive).filter(({ name }) => !/(^|\/)media\/|\.zip$/i.test(name));
  if (entries.reduce((sum, { size }) => sum + size, 0) > mostBytes) throw tooLarge();
  const files = CFB.utils.cfb_new();
  let left = mostBytes;
  let cells = MOST_CELLS;
  for (const { name, isPacked, start, packedSize } of entries) {
    const packed = archive.subarray(start, start + packedSize);
    const content = isPacked ? inflateRawSync(packed, { maxOutputLength: Math.max(left, 1) }) : packed;
    left -= content.length;
    cells -= /worksheets\/[^/]*\.xml$/i.test(name) ? countCells(content) : 0;
    if (cells < 0) throw tooLarge();
    CFB.utils.cfb_add(files, name, content, { unsafe: true });
  }
  return CFB.write(files, { fileType: 'zip', type: 'buffer' });
}

/** As unpacking itself fails with too little room. */
const tooLarge = () => Object.assign(new Error('The unpacked file is too large'), { code: 'ERR_BUFFER_TOO_LARGE' });

/** To take a sheet apart costs a hundred times what it costs to look for its cells. @param {Buffer} sheet */
function countCells(sheet) {
  let cells = 0;
  for (let at = sheet.indexOf('<c'); at >= 0; at = sheet.indexOf('<c', at + 2)) cells += 1;
  return cells;
}

/** @param {Buffer} archive */
export function listEntries(archive) {
  const end = archive.lastIndexOf(Buffer.from(Uint32Array.of(END).buffer));
  const count = archive.readUInt16LE(end + 10);
  let at = archive.readUInt32LE(end + 16);
  return Array.from({ length: count }, () => {
    if (archive.readUInt32LE(at) !== ENTRY) throw new Error('The archive is damaged');
    if (archive.readUInt16LE(at + 8) & 1) throw new Error('The archive is encrypted');
    const method = archive.readUInt16LE(at + 10);
    if (method !== STORED && method !== DEFLATED) throw new Error(`Unknown packing ${method}`);
    const nameEnd = at + 46 + archive.readUInt16LE(at + 28);
    const extraEnd = nameEnd + archive.readUInt16LE(at + 30);
    const name = archive.toString('utf8', at + 46, nameEnd);
    const [size = 0, packedSize = 0, offset = 0] = longSizes(archive.subarray(nameEnd, extraEnd), [
      archive.readUInt32LE(at + 24),
      archive.readUInt32LE(at + 20),
      archive.readUInt32LE(at + 42),
    ]);
    if (archive.readUInt32LE(offset) !== LOCAL) throw new Error('The archive is damaged');
    const start = offset + 30 + archive.readUInt16LE(offset + 26) + archive.readUInt16LE(offset + 28);
    at = extraEnd + archive.readUInt16LE(at + 32);
    return { name, isPacked: method === DEFLATED, size, packedSize, start };
  });
}

/** Some programs write every size into the extra field, which has room for long ones. @param {Buffer} extra @param {number[]} sizes */
function longSizes(extra, sizes) {
  let at = 0;
  while (at + 4 <= extra.length && extra.readUInt16LE(at) !== 1) at += 4 + extra.readUInt16LE(at + 2);
  at += 4;
  return sizes.map((size) => {
    if (size !== IN_EXTRA_FIELD) return size;
    at += 8;
    return Number(extra.readBigUInt64LE(at - 8));
  });
}
