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
  // For every page while it is there: Chromium 109 gives each row of a table on a named page a sheet of its own.
  const paper = document.createElement('style');
  paper.textContent = '@page { size: A4 landscape; margin: 8mm; }';
  document.head.append(paper);
  const end = () => {
    delete page.dataset.printing;
    paper.remove();
  };
  window.addEventListener('afterprint', end, { once: true });
  window.print();
}
