import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { runnerImport } from 'vite';

const SIDE = 800;
/** Of the window through which an icon is seen; the windows overlap at their edges. */
const SHARE = 0.56;

/** Every icon of an evaluation in the middle of its window, in black: the workbench gives it its colour. */
export async function evaluationIcons() {
  const lucide = await import('lucide-react');
  const { module: atlas } = await runnerImport('./src/growth/parts/evaluation/evaluation-icon-atlas.ts');
  const icons = [...atlas.EvaluationIconAtlas].map(([name, cell]) => {
    const window = (SIDE * 100) / cell.size;
    const size = window * SHARE;
    const place = (offset) => (-offset / 100) * window + (window - size) / 2;
    return renderToStaticMarkup(
      createElement(lucide[name], { x: place(cell.left), y: place(cell.top), size, strokeWidth: 1.8, color: '#000' }),
    );
  });
  return [{ file: 'evaluation-icons/atlas.jpg', width: SIDE, height: SIDE, content: icons.join('') }];
}
