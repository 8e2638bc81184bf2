/*
 * Renders a finished cadre list as one HTML string, a complete page with its style inside: a
 * heading, three totals and a table. The list holds its texts raw, so names, notes, duties and
 * dates go through escapeHtml at the point where they enter the markup. Each row has to fill the
 * same five columns as the headings and widths.
 */
import { escapeHtml } from '#core/escape-html.ts';
import { type CadreListDocument, type CadreListRow, NO_RESPONSIBILITY } from './cadre-list.ts';

/**
 * As a header group, thead is repeated on each printed page that the table runs over, and
 * break-inside keeps a row together where it fits on one page. Line breaks that were typed into
 * notes and duties show because of pre-wrap.
 */
const STYLE = `
@page { size: A4 landscape; margin: 10mm; }
* { box-sizing: border-box; }
html { color-scheme: only light; background: #fff; }
body { margin: 0; color: #222; font: 9pt/1.45 "PingFang SC", "Microsoft YaHei", "Noto Sans SC", sans-serif; }
header { display: flex; justify-content: space-between; align-items: flex-end; border-bottom: .4mm solid #333; padding-bottom: 2mm; }
p, h1, dl, dd { margin: 0; }
.kicker { font-size: 8pt; font-weight: bold; letter-spacing: .5pt; color: #555; }
h1 { font-size: 18pt; line-height: 1.3; }
.date { font-size: 8pt; white-space: nowrap; }
dl { display: grid; grid-template-columns: repeat(3, 1fr); margin: 3mm 0; border: .2mm solid #999; text-align: center; }
dl > div { padding: 1.5mm; }
dl > div + div { border-left: .2mm solid #999; }
dd { font-size: 12pt; font-weight: bold; }
table { width: 100%; table-layout: fixed; border-collapse: collapse; font-size: 8.5pt; line-height: 1.35; }
thead { display: table-header-group; }
tr { break-inside: avoid; }
th, td { border: .2mm solid #999; padding: 1.5mm 2mm; text-align: left; vertical-align: top; overflow-wrap: anywhere; }
tbody tr:nth-child(even) { background: #f6f6f6; print-color-adjust: exact; -webkit-print-color-adjust: exact; }
.text { white-space: pre-wrap; }
.note { font-size: 7.5pt; color: #555; }
.term { white-space: nowrap; }
footer { margin-top: 3mm; border-top: .2mm solid #999; padding-top: 1.5mm; font-size: 7.5pt; color: #555; }`;

/**
 * Matched by position with HEADS and with the cells from cellsOf. The shares add up to 100 %, and
 * the fixed table layout keeps to them whatever the cells hold.
 */
const WIDTHS = ['21%', '12%', '26%', '29%', '12%'];
const HEADS = ['部门层级与说明', '岗位', '岗位职责', '任命人员', '任期'];

/** The list as a page of its own, for paper. `printedOn` as people read a day. */
export function renderCadreListPage(
  className: string,
  { initialNode, rows, departmentCount, roleCount, assignedCount }: CadreListDocument,
  printedOn: string,
): string {
  // Puts both strings in unescaped; it is called with fixed words and counts.
  const figure = (label: string, value: string) => `<div><dt>${label}</dt><dd>${value}</dd></div>`;
  // An empty text gives no paragraph at all, so departments without an annotation leave no gap.
  const note = (text: string) => (text ? `<p class="note text">${escapeHtml(text)}</p>` : '');
  const root = initialNode ? `<p>${escapeHtml(initialNode.label)}</p>${note(initialNode.annotation)}` : '';
  return `<!doctype html>
<html lang="zh-CN"><head><meta charset="utf-8"><title>班干部架构清单</title><style>${STYLE}</style></head><body>
<header><div><p class="kicker">班级组织架构 · 岗位职责与人员名单</p><h1>${escapeHtml(className)}班干部架构清单</h1>${root}</div>
<p class="date">打印日期 ${escapeHtml(printedOn)}</p></header>
<dl>${figure('部门', `${departmentCount}`)}${figure('岗位', `${roleCount}`)}${figure('任命', `${assignedCount} 人次`)}</dl>
<table><colgroup>${WIDTHS.map((width) => `<col style="width:${width}">`).join('')}</colgroup>
<thead><tr>${HEADS.map((head) => `<th>${head}</th>`).join('')}</tr></thead>
<tbody>${rows.map((row) => `<tr>${cellsOf(row, note)}</tr>`).join('\n')}</tbody></table>
${rows.length === 0 ? '<p>当前架构暂无部门或岗位</p>' : ''}
<footer>本清单由当前班级组织架构生成；打印前请核对人员任命与岗位职责。</footer>
</body></html>`;
}

function cellsOf(row: CadreListRow, note: (text: string) => string): string {
  const path = row.departmentSegments.map(({ label }) => escapeHtml(label)).join(' / ');
  const department = `<td><strong>${path}</strong>${row.departmentSegments.map((one) => note(one.annotation)).join('')}</td>`;
  // Four cells follow the department here too, to keep the five columns.
  if (row.role === null) return `${department}<td>无岗位</td><td>—</td><td>—</td><td>—</td>`;
  // The placeholder for a missing duty becomes an empty cell on paper. It is recognised by
  // comparing with the same constant that the list has put in.
  const duty = row.responsibility === NO_RESPONSIBILITY ? '' : escapeHtml(row.responsibility);
  const people =
    row.assignedCount === 0
      ? '待任命'
      : `${escapeHtml(row.studentNames.join('、'))}<p class="note">共 ${row.assignedCount} 人</p>`;
  // An empty date drops out: a start of 2026-09-01 without an end prints just that day, and with
  // an end of 2027-01-31 a second line 至 2027-01-31. Escaping comes before the join, or the br
  // would be printed as text.
  const term = [row.startDate, row.endDate && `至 ${row.endDate}`].filter(Boolean).map(escapeHtml).join('<br>');
  return `${department}<td><strong>${escapeHtml(row.role)}</strong></td><td class="text">${duty}</td><td>${people}</td><td class="term">${term}</td>`;
}
