/** A table that spreadsheet programs open with a double click: what looks like a formula stays text. */
export function csvFile(rows: readonly (readonly string[])[], lineEnd: '\n' | '\r\n' = '\r\n'): Blob {
  const lines = rows.map((cells) => cells.map(csvCell).join(','));
  return new Blob([`\ufeff${lines.join(lineEnd)}`], { type: 'text/csv;charset=utf-8' });
}

const csvCell = (text: string) => `"${text.replace(/^(?=[=+\-@])/, "'").replaceAll('"', '""')}"`;
