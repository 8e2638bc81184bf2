/*
 * Turns the drawing on the screen into an SVG file that stands alone. A copy loses its classes and
 * button attributes, gets a size, fonts, a title and a white ground, and is then written as text
 * in which each plain `var(--name)` becomes a colour of the light theme. The drawing on the page
 * is left as it is.
 */
import { saveFile } from '#core/files/save-file.ts';
import type { CadreChartLayout } from '../../../model/cadre/chart-layout.ts';

/** Saves the chart as it is drawn, for programs that know neither the theme nor its fonts. */
export function exportCadreSvg(drawing: SVGSVGElement, { width, height }: CadreChartLayout, fileName: string): void {
  const copy = drawing.cloneNode(true) as SVGSVGElement;
  for (const element of [copy, ...copy.querySelectorAll('*')]) {
    if (element.getAttribute('role') === 'button') {
      for (const name of ['role', 'tabindex', 'aria-pressed']) element.removeAttribute(name);
    }
    element.removeAttribute('class');
  }
  copy.setAttribute('width', String(width));
  copy.setAttribute('height', String(height));
  copy.setAttribute('font-family', '"PingFang SC", "Microsoft YaHei", "Noto Sans SC", "Noto Sans CJK SC", sans-serif');
  const title = document.createElementNS(copy.namespaceURI, 'title');
  title.textContent = copy.getAttribute('aria-label');
  const paper = document.createElementNS(copy.namespaceURI, 'rect');
  for (const [name, value] of Object.entries({ width, height, fill: '#fff' })) paper.setAttribute(name, String(value));
  // SVG paints in document order, so the paper has to come before all shapes or it would cover
  // them.
  copy.prepend(title, paper);

  const colours = lightColours();
  // Replacing in the text reaches fill, stroke and any other attribute at once; a name without a
  // value turns black.
  const text = new XMLSerializer()
    .serializeToString(copy)
    .replace(/var\((--[\w-]+)\)/g, (_, name: string) => colours.getPropertyValue(name).trim() || '#000');
  saveFile(new Blob([text], { type: 'image/svg+xml;charset=utf-8' }), fileName);
}

/** The colours of the light theme, whichever is on: where the theme first names them. */
function lightColours(): CSSStyleDeclaration {
  function search(rules: CSSRuleList): CSSStyleDeclaration | undefined {
    for (const rule of rules) {
      if (
        rule instanceof CSSStyleRule &&
        rule.selectorText.includes(':root') &&
        rule.style.getPropertyValue('--color-sheet')
      ) {
        return rule.style;
      }
      const found = rule instanceof CSSLayerBlockRule ? search(rule.cssRules) : undefined;
      if (found) return found;
    }
  }
  for (const sheet of document.styleSheets) {
    // Reading `cssRules` of a sheet from another origin throws, which would end the export. Sheets
    // without an href are inline and can be read.
    const found = sheet.href && new URL(sheet.href).origin !== location.origin ? undefined : search(sheet.cssRules);
    if (found) return found;
  }
  return document.documentElement.style;
}
