import type { TimetablePicture } from './timetable-picture.ts';

const [SIDE, TOP, DAY, ROW, BREAK] = [140, 56, 180, 64, 30];

const ESCAPES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&apos;' };

/** Characters that no XML may hold are left out: a single one, pasted along from a text program, breaks the file. */
const escaped = (text: string) =>
  text
    .replace(/[^\t\n\r\u{20}-\u{D7FF}\u{E000}-\u{FFFD}\u{10000}-\u{10FFFF}]/gu, '')
    .replace(/[&<>"']/g, (character) => ESCAPES[character] ?? '');

const text = (x: number, y: number, size: number, weight: number, words: string, more = '') =>
  `<text x="${x}" y="${y}" font-size="${size}" font-weight="${weight}"${more}>${escaped(words)}</text>`;

export function drawTimetablePicture({ title, days, rows }: TimetablePicture): string {
  const width = SIDE + DAY * days.length;
  const parts = [
    '<rect width="100%" height="100%" fill="#f7faf8"/>',
    text(12, 34, 18, 800, title),
    ...days.map((day, index) => text(SIDE + DAY * index + 12, 34, 16, 700, day)),
  ];
  let y = TOP;
  for (const { label, lessons, breakLabel } of rows) {
    parts.push(text(12, y + 28, 13, 700, label));
    lessons.forEach((lesson, index) => {
      const x = SIDE + DAY * index;
      const fill = lesson ? '#ecfdf5' : '#ffffff';
      parts.push(`<rect x="${x}" y="${y}" width="${DAY}" height="${ROW}" fill="${fill}" stroke="#dbe5df"/>`);
      parts.push(text(x + 10, y + 28, 14, 600, lesson));
    });
    y += ROW;
    const name = breakLabel?.trim();
    if (!name) continue;
    const [middle, center] = [y + BREAK / 2, width / 2];
    parts.push(
      `<line x1="${SIDE + 10}" y1="${middle}" x2="${width - 10}" y2="${middle}" stroke="#b7cfc0"/>`,
      `<rect x="${center - 70}" y="${middle - 11}" width="140" height="22" rx="11" fill="#f7faf8"/>`,
      text(center, middle + 5, 13, 700, name, ' text-anchor="middle" fill="#287a42"'),
    );
    y += BREAK;
  }
  const height = y + 24;
  const root = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">`;
  return `${root}${parts.join('')}</svg>`;
}
