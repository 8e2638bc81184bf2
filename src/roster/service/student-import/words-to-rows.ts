import { refuseTooMany } from './most-cells.ts';

/** A piece of text with its place on the page, as recognition finds it. */
interface Word {
  text: string;
  page: number;
  left: number;
  right: number;
  middle: number;
  /** 0 to 100. */
  confidence: number;
}

interface Cell {
  text: string;
  isDoubtful: boolean;
}

const LEAST_CONFIDENCE = 85;

// In widths of a character.
const WITHIN_A_LINE = 0.6;
const WITHIN_A_COLUMN = 0.5;
const WITHIN_A_CELL = 0.8;
const BESIDE_A_DOT = 1;
const WITHIN_A_WORD = 0.2;

const MARK = '[\\s|[\\]{}“”‘’。、,.·—_~=:;-]';
/** Recognition takes the lines around a cell for these. A long row of them within a word is looked at once. */
const MARKS_AROUND = new RegExp(`^${MARK}+|(?<!${MARK})${MARK}+$`, 'g');

/** Between the parts of a name, as in 阿卜杜·热西提. Recognition finds it as a word of its own or at the end of one. */
const DOT = '·';
const isDot = (text = '') => /^[·•‧・.。]$/.test(text);

/** Both programs answer with this table; level 5 are the words. */
export function readWords(tsv: string): Word[] {
  return tsv.split('\n').flatMap((line) => {
    const [level, page, , , , , left, top, width, height, confidence, ...rest] = line.split('\t');
    if (level !== '5') return [];
    const found = rest.join(' ').trim();
    const text = found.replace(MARKS_AROUND, '');
    const word = {
      text,
      page: Number(page),
      left: Number(left),
      right: Number(left) + Number(width),
      middle: Number(top) + Number(height) / 2,
      confidence: Number(confidence),
    };
    const dot = { ...word, text: DOT, confidence: 100 };
    if (!text) return isDot(found) ? dot : [];
    return [
      ...(isDot(found[0]) ? [{ ...dot, right: word.left }] : []),
      word,
      ...(isDot(found.at(-1)) ? [{ ...dot, left: word.right }] : []),
    ];
  });
}

/** A dot holds the parts of a name together. Any other is dirt or a piece of a line. */
function withDotsOfNames(line: Word[], gap: number): Word[] {
  const words = [...line].sort((a, b) => a.left - b.left);
  return words.flatMap((dot, index) => {
    if (dot.text !== DOT) return dot;
    const [before, after] = [words[index - 1], words[index + 1]];
    const isNear = before && after && dot.left - before.right <= gap && after.left - dot.right <= gap;
    const isOfName = isNear && /\p{Script=Han}$/u.test(before.text) && /^\p{Script=Han}/u.test(after.text);
    return isOfName ? { ...dot, left: before.right, right: after.left } : [];
  });
}

/** Puts words back into the rows and columns in which they stood. */
export function wordsToRows(words: Word[]): Cell[][] {
  const character = characterWidth(words.filter(({ text }) => text !== DOT));
  const lines = groupLines(words, WITHIN_A_LINE * character)
    .map((line) => withDotsOfNames(line, BESIDE_A_DOT * character))
    .filter((line) => line.length > 0)
    .map((line) => joinNeighbours(line, WITHIN_A_CELL * character));
  // Titles and remarks run across the columns: only the fuller lines tell where these are.
  const fullest = lines.reduce((most, { length }) => Math.max(most, length), 0);
  const tableWords = lines.filter(({ length }) => length > fullest / 2).flat(2);
  const columns = joinNeighbours(tableWords, WITHIN_A_COLUMN * character).map(rightEnd);
  refuseTooMany(lines.length * columns.length); // words that stand askew have a column each

  return lines.map((line) => {
    const row: Word[][] = columns.map(() => []);
    let column = 0;
    for (const part of line) {
      const middle = ((part[0]?.left ?? 0) + rightEnd(part)) / 2;
      while (column < columns.length - 1 && middle > (columns[column] ?? 0)) column += 1;
      row[column]?.push(...part);
    }
    return row.map((cell) => ({
      text: joinText(cell, WITHIN_A_WORD * character),
      isDoubtful: cell.some(({ confidence }) => confidence < LEAST_CONFIDENCE),
    }));
  });
}

const rightEnd = (words: Word[]) => words.reduce((most, { right }) => Math.max(most, right), 0);

/** Of a Chinese character; a letter or digit is about half as wide. */
function characterWidth(words: Word[]): number {
  const widths = words.map(({ left, right, text }) => {
    const chinese = text.match(/\p{Script=Han}/gu)?.length ?? 0;
    return (right - left) / (chinese + (text.length - chinese) / 2);
  });
  return widths.sort((a, b) => a - b)[Math.floor(widths.length / 2)] ?? 0;
}

function groupLines(words: Word[], tolerance: number): Word[][] {
  const lines: Word[][] = [];
  for (const word of [...words].sort((a, b) => a.page - b.page || a.middle - b.middle)) {
    const last = lines.at(-1)?.at(-1);
    const isSameLine = last?.page === word.page && word.middle - last.middle <= tolerance;
    if (isSameLine) lines.at(-1)?.push(word);
    else lines.push([word]);
  }
  return lines;
}

/** From left to right, in groups that have more than `gap` between them. */
function joinNeighbours(words: Word[], gap: number): Word[][] {
  const groups: Word[][] = [];
  let end = Number.NEGATIVE_INFINITY;
  for (const word of [...words].sort((a, b) => a.left - b.left)) {
    if (word.left - end > gap) groups.push([word]);
    else groups.at(-1)?.push(word);
    end = Math.max(end, word.right);
  }
  return groups;
}

/** Chinese characters stand together; beside letters and digits a gap is a blank. */
function joinText(words: Word[], gap: number): string {
  const parts = words.map(({ text, left }, index) => {
    const before = words[index - 1];
    const isApart = before !== undefined && left - before.right > gap;
    const isBlank = isApart && /[a-z\d]/i.test(before.text.slice(-1) + text.charAt(0));
    return isBlank ? ` ${text}` : text;
  });
  return parts.join('');
}
