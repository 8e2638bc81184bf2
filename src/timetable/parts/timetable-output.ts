import { saveFile } from '#core/files/save-file.ts';
import { drawTimetablePicture } from '../model/draw-timetable-picture.ts';
import type { TimetablePicture } from '../model/timetable-picture.ts';
import './timetable-print.css';

export function savePicture(picture: TimetablePicture): void {
  const file = new Blob([drawTimetablePicture(picture)], { type: 'image/svg+xml;charset=utf-8' });
  saveFile(file, `${picture.title || '课程表'}.svg`);
}

/** Prints the timetable and nothing else of the page. */
export function printTimetable(): void {
  const page = document.documentElement;
  page.dataset.printing = 'timetable';
  window.addEventListener('afterprint', () => delete page.dataset.printing, { once: true });
  window.print();
}
