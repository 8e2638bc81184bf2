import { isSurelyHeader } from './header-row.ts';

const UTF8_MARK = [0xef, 0xbb, 0xbf];
const startsWith = (bytes: Uint8Array, mark: number[]) => mark.every((byte, index) => bytes[index] === byte);

/** The bytes as text by their mark, or else as UTF-8. */
export function decodeCsvBytes(bytes: Uint8Array): { text: string; hasMark: boolean } {
  const read = (encoding: string, from: number) =>
    new TextDecoder(encoding, { ignoreBOM: true }).decode(bytes.subarray(from));
  if (startsWith(bytes, UTF8_MARK)) return { text: read('utf-8', 3).replace(/^\ufeff/, ''), hasMark: true };
  if (startsWith(bytes, [0xff, 0xfe])) return { text: read('utf-16le', 2), hasMark: true };
  if (startsWith(bytes, [0xfe, 0xff])) return { text: read('utf-16be', 2), hasMark: true };
  return { text: read('utf-8', 0), hasMark: false };
}

const MOST_BROKEN_SHARE = 0.005;

export function looksMisdecoded(text: string): boolean {
  let broken = 0;
  for (let at = text.indexOf('\ufffd'); at !== -1; at = text.indexOf('\ufffd', at + 1)) broken += 1;
  return broken > text.length * MOST_BROKEN_SHARE;
}

/** A text file as schools have it: with a mark, in UTF-8, or as older programs still write it. */
export function decodeTextFile(bytes: Uint8Array): string {
  const { text, hasMark } = decodeCsvBytes(bytes);
  return !hasMark && looksMisdecoded(text) ? new TextDecoder('gb18030').decode(bytes) : text;
}

const DELIMITERS = [',', ';', '\t', '|'] as const;
export type Delimiter = (typeof DELIMITERS)[number];

/** The separator used most in the line, outside of double quotes. */
export function detectDelimiter(line: string): Delimiter {
  const counts = new Map<string, number>(DELIMITERS.map((delimiter) => [delimiter, 0]));
  let isQuoted = false;
  for (const character of line) {
    const count = counts.get(character);
    if (character === '"') isQuoted = !isQuoted;
    else if (count !== undefined && !isQuoted) counts.set(character, count + 1);
  }
  return DELIMITERS.reduce((best, next) => ((counts.get(next) ?? 0) > (counts.get(best) ?? 0) ? next : best));
}

/** The separator of the first line that has one: a title above the table often has none. */
export function delimiterOf(lines: readonly string[]): Delimiter {
  return detectDelimiter(lines.find((line) => /[,;\t|]/.test(line)) ?? '');
}

/** Systems that export numbers write ="0012" or '0012, so that no spreadsheet makes 12 of it. */
const withoutGuard = (cell: string) => /^="([^"]*)"$/.exec(cell)?.[1] ?? cell.replace(/^'(?=\d+$)/, '');

/**
 * The rows of a CSV text; a cell in double quotes may hold separators, line breaks and doubled quotes. A quote that is
 * never closed is part of its cell, so that it doesn't swallow the students below.
 */
export function* csvRows(text: string, delimiter: Delimiter): Generator<string[]> {
  const end = `\\${delimiter}\\r\\n`;
  const cell = new RegExp(`(?:"([^"]*(?:""[^"]*)*)"(?=[${end}]|$)|([^${end}]*))(\\${delimiter}|\\r\\n|\\r|\\n|$)`, 'y');
  let row: string[] = [];
  while (cell.lastIndex < text.length) {
    const [, quoted, plain = '', separator] = cell.exec(text) ?? [];
    row.push(withoutGuard(quoted?.replaceAll('""', '"') ?? plain));
    if (separator === delimiter || cell.lastIndex === text.length) continue;
    yield row;
    row = [];
  }
  yield row;
}

export const readCsv = (text: string, delimiter: Delimiter): string[][] => [...csvRows(text, delimiter)];

/**
 * The rows of a list that was typed on a phone, which has no tab key: its cells stand between ， or blanks. A line with
 * more or fewer of them than the header stays whole: after 王 伟, or without a score, each value would move into the next
 * column. Null for any other text.
 */
export function typedRows(text: string): string[][] | null {
  const lines = text.split(/[\r\n]+/).map((line) => line.trim());
  const naming = lines.filter((line) => line.includes('姓名'));
  if (text.includes('\t') || naming.some((line) => /[,;|]/.test(line))) return null;
  for (const separator of ['，', /\s+/]) {
    const header = naming
      .map((line) => line.split(separator))
      .find((cells) => cells.length > 1 && isSurelyHeader(cells));
    if (!header) continue;
    const cellsOf = (line: string) => {
      const cells = line.split(separator);
      return cells.length === header.length ? cells : [line];
    };
    return lines.filter(Boolean).map(cellsOf);
  }
  return null;
}
