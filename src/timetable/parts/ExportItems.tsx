import { MenuItem } from '#core/kit/Menu.tsx';
import type { TimetablePicture } from '../model/timetable-picture.ts';

const output = () => import('./timetable-output.ts');

/** The ways out of the screen, for a menu. */
export function ExportItems({ picture }: { picture: () => TimetablePicture }) {
  return (
    <>
      <MenuItem onClick={async () => (await output()).savePicture(picture())}>导出图片（SVG）</MenuItem>
      <MenuItem onClick={async () => (await output()).printTimetable()}>导出 PDF（打印）</MenuItem>
    </>
  );
}
