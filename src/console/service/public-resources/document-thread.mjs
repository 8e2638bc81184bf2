import { readFileSync } from 'node:fs';
import { parentPort, workerData } from 'node:worker_threads';
import { inflateSync } from 'node:zlib';
import { read } from '@e965/xlsx';
import { listEntries, unpack } from '#roster/service/student-import/unpack.mjs';

const MOST_BYTES = 100 * 1024 * 1024;

/** What nobody sees who looks at the document, as a word, or null. @param {string} path */
function findHiddenLoad(path) {
  const bytes = readFileSync(path);
  if (bytes[0] !== 0x50) return findInPdf(bytes);
  unpack(bytes, MOST_BYTES); // fails when there would be too much of it
  const isObject = listEntries(bytes).some(({ name }) => /(^|\/)(embeddings|activeX)\//i.test(name));
  return isObject ? 'OBJECTS' : null;
}

/** Names may be written in codes: /J#61vaScript is /JavaScript. @param {string} text */
const spelledOut = (text) =>
  text.replace(/#([\da-f]{2})/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)));

/** @param {Buffer} bytes */
function findInPdf(bytes) {
  const text = bytes.toString('latin1');
  const parts = [spelledOut(text)];
  if (/\/Encrypt\b/.test(parts[0] ?? '')) return 'PASSWORD';
  let left = MOST_BYTES;
  // Newer documents keep most of what describes them in packed streams.
  for (const { 0: head, index } of text.matchAll(/\/(ObjStm|\w*#[\w#]+)\b[\s\S]{0,400}?stream\r?\n/g)) {
    const part = inflated(bytes.subarray(index + head.length), left);
    left -= part.length;
    parts.push(spelledOut(part));
  }
  if (parts.some((part) => /\/EmbeddedFile/.test(part))) return 'OBJECTS';
  return parts.some((part) => /\/(JavaScript|Launch)\b/.test(part)) ? 'PROGRAMS' : null;
}

/** @param {Buffer} packed @param {number} mostBytes */
function inflated(packed, mostBytes) {
  try {
    return inflateSync(packed, { maxOutputLength: Math.max(mostBytes, 1) }).toString('latin1');
  } catch (error) {
    if (/** @type {NodeJS.ErrnoException} */ (error).code === 'ERR_BUFFER_TOO_LARGE') throw error;
    return ''; // packed in another way
  }
}

/** The sheets of a spreadsheet with all that a blank one may not have. @param {string} path */
function readSheets(path) {
  const workbook = read(unpack(readFileSync(path), MOST_BYTES), { type: 'buffer', dense: true, cellStyles: true });
  return workbook.SheetNames.map((name, index) => {
    const sheet = workbook.Sheets[name] ?? {};
    const lines = [...(sheet['!rows'] ?? []), ...(sheet['!cols'] ?? [])];
    /** @type {(string | undefined)[][]} */
    const rows = [];
    let [hasFormulas, hasNotes] = [false, false];
    sheet['!data']?.forEach((cells, row) => {
      cells?.forEach((cell, column) => {
        if (!cell) return;
        hasFormulas ||= cell.f !== undefined;
        hasNotes ||= Boolean(cell.c?.length);
        const text = String(cell.w ?? cell.v ?? '').trim();
        if (!text) return;
        rows[row] ??= [];
        /** @type {string[]} */ (rows[row])[column] = text;
      });
    });
    const isHidden = Boolean(workbook.Workbook?.Sheets?.[index]?.Hidden) || lines.some((line) => line?.hidden);
    return { rows, isHidden, hasFormulas, hasNotes };
  });
}

const { task, path } = workerData;
parentPort?.postMessage(task === 'readSheets' ? readSheets(path) : findHiddenLoad(path));
