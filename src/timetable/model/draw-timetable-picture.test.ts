import { expect, test } from 'vitest';
import { drawTimetablePicture } from './draw-timetable-picture.ts';

const row = (lessons: string[], breakLabel?: string) => ({ label: '第1节', lessons, breakLabel });
const sizeOf = (svg: string) => /width="(\d+)" height="(\d+)" viewBox/.exec(svg)?.slice(1).map(Number);

test.each([
  [5, Array(8).fill(row([])), [1040, 592]],
  [7, Array(8).fill(row([])), [1400, 592]],
  [5, [row([]), row([], '大课间'), row([], ' ')], [1040, 302]],
])('a picture of %i days has room for its rows and breaks', (days, rows, size) => {
  expect(sizeOf(drawTimetablePicture({ title: '班级课表', days: Array(days).fill('周一'), rows }))).toEqual(size);
});

test('whatever a lesson is called, the file can be read', () => {
  const svg = drawTimetablePicture({ title: 'A&B', days: ['周一'], rows: [row(['"数学"\u000b · 302<东>\ud800'])] });
  expect(svg).toContain('>&quot;数学&quot; · 302&lt;东&gt;</text>');
  expect(svg).toContain('>A&amp;B</text>');
});
