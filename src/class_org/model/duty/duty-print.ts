import { escapeHtml } from '#core/escape-html.ts';
import type { DutySheet } from './duty-sheet.ts';

// What hangs over the paper is cut off: `content` is scaled to fit, yet keeps its old height for the page.
const STYLE = `
@page { size: A4 portrait; margin: 10mm; }
* { box-sizing: border-box; }
html { color-scheme: only light; background: #fff; }
body { margin: 0; color: #111; print-color-adjust: exact; -webkit-print-color-adjust: exact; }
#paper { width: 190mm; height: 276mm; overflow: hidden; }
#content { width: 190mm; transform-origin: 0 0; }
table { width: 100%; border-collapse: collapse; table-layout: fixed; font: 11pt/1.45 "Microsoft YaHei", "PingFang SC", sans-serif; }
col:first-child { width: 27mm; }
tr { break-inside: avoid; }
th, td { border: .3mm solid #333; padding: 2.5mm 1.5mm; text-align: center; white-space: pre-wrap; overflow-wrap: anywhere; }
td { font-weight: normal; word-break: keep-all; }
th { font-weight: bold; }
.title { padding: 4mm; font-size: 18pt; }
.heading th { background: #eef2f6; }
.long { padding: 3mm; text-align: left; font-size: 10pt; word-break: normal; }
@media screen { #paper { margin: 3px auto; } }`;

/** A page of its own that prints on one sheet of A4, once `#content` is scaled to `#paper`. */
export function renderDutyPrintDocument({ title, days, rows, rules, remarks }: DutySheet): string {
  const th = (text: string, scope: 'row' | 'col') => `<th scope="${scope}">${escapeHtml(text)}</th>`;
  const longText = (label: string, text: string) =>
    `<tr>${th(label, 'row')}<td colspan="${days.length}" class="long">${escapeHtml(text)}</td></tr>`;
  const body = rows.map(
    ({ task, cells }) => `<tr>${th(task, 'row')}${cells.map((text) => `<td>${escapeHtml(text)}</td>`).join('')}</tr>`,
  );
  return `<!doctype html>
<html lang="zh-CN"><head><meta charset="utf-8"><title>${escapeHtml(title)}</title><style>${STYLE}</style></head>
<body><div id="paper"><div id="content"><table aria-label="A4卫生值日表">
<colgroup><col>${'<col>'.repeat(days.length)}</colgroup>
<thead><tr><th colspan="${days.length + 1}" class="title">${escapeHtml(title)}</th></tr>
<tr class="heading">${['负责内容', ...days].map((text) => th(text, 'col')).join('')}</tr></thead>
<tbody>${body.join('\n')}
${longText('值日规章制度', rules)}
${longText('备注', remarks)}</tbody></table></div></div></body></html>`;
}
