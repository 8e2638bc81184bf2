// Load this module when a workbook is asked for: the package that packs it comes along.
import { CFB } from '@e965/xlsx';
import { escapeHtml } from '#core/escape-html.ts';
import { countWrappedLines, type DutySheet } from './duty-sheet.ts';

const SHEET_NAME = '卫生值日表';
const MAIN = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
const OFFICE = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const PACKAGE = 'http://schemas.openxmlformats.org/package/2006';

const TASK_WIDTH = 18;
const DAY_WIDTH = 20;
/** More than this no program shows: what needs more takes several rows of the sheet. */
const HIGHEST_ROW = 409;

/** The looks of cells, by their place in STYLES. */
const TITLE = 1;
const HEADING = 2;
const LABEL = 3;
const CELL = 4;
const LONG_TEXT = 5;

const font = (size: number, bold: boolean) =>
  `<font>${bold ? '<b/>' : ''}<sz val="${size}"/><name val="Microsoft YaHei"/><charset val="134"/></font>`;
const side = (name: string) => `<${name} style="thin"><color rgb="FF333333"/></${name}>`;
const look = (fontId: number, fillId: number, horizontal: string) =>
  `<xf numFmtId="0" fontId="${fontId}" fillId="${fillId}" borderId="1" xfId="0" applyFont="1" applyFill="1" applyBorder="1" applyAlignment="1"><alignment horizontal="${horizontal}" vertical="center" wrapText="1"/></xf>`;
const STYLES = `<styleSheet xmlns="${MAIN}">
<fonts count="3">${font(11, false)}${font(18, true)}${font(11, true)}</fonts>
<fills count="3"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill><fill><patternFill patternType="solid"><fgColor rgb="FFE8EEF5"/><bgColor indexed="64"/></patternFill></fill></fills>
<borders count="2"><border><left/><right/><top/><bottom/><diagonal/></border><border>${['left', 'right', 'top', 'bottom'].map(side).join('')}<diagonal/></border></borders>
<cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs>
<cellXfs count="6"><xf numFmtId="0" fontId="0" fillId="0" borderId="0" xfId="0"/>${look(1, 0, 'center')}${look(2, 2, 'center')}${look(2, 0, 'center')}${look(0, 0, 'center')}${look(0, 0, 'left')}</cellXfs>
<cellStyles count="1"><cellStyle name="Normal" xfId="0" builtinId="0"/></cellStyles>
</styleSheet>`;

interface Row {
  height: number;
  /** The first cell and the others have looks of their own. */
  looks: [first: number, others: number];
  texts: string[];
  /** The cell that reaches to the last column, by its place. */
  widest?: number;
}

/** The roster as an XLSX file that prints on one A4 page. */
export function buildDutyWorkbook(sheet: DutySheet): Uint8Array<ArrayBuffer> {
  const book = CFB.utils.cfb_new();
  for (const [path, xml] of Object.entries(partsOf(sheet))) {
    const content = `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n${xml}`;
    CFB.utils.cfb_add(book, `/${path}`, new TextEncoder().encode(content));
  }
  return new Uint8Array(CFB.write(book, { fileType: 'zip', type: 'array', compression: true }) as ArrayLike<number>);
}

function partsOf(sheet: DutySheet): Record<string, string> {
  const rows = rowsOf(sheet);
  const area = `$A$1:$${columnName(sheet.days.length)}$${linesOf(rows)}`;
  const named = (name: string, cells: string) =>
    `<definedName name="_xlnm.${name}" localSheetId="0">'${SHEET_NAME}'!${cells}</definedName>`;
  const type = (path: string, kind: string) =>
    `<Override PartName="/${path}" ContentType="application/vnd.openxmlformats-${kind}+xml"/>`;
  const spreadsheet = 'officedocument.spreadsheetml';
  return {
    '[Content_Types].xml': `<Types xmlns="${PACKAGE}/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/>${type('xl/workbook.xml', `${spreadsheet}.sheet.main`)}${type('xl/worksheets/sheet1.xml', `${spreadsheet}.worksheet`)}${type('xl/styles.xml', `${spreadsheet}.styles`)}${type('docProps/core.xml', 'package.core-properties')}</Types>`,
    '_rels/.rels': `<Relationships xmlns="${PACKAGE}/relationships"><Relationship Id="rId1" Type="${OFFICE}/officeDocument" Target="xl/workbook.xml"/><Relationship Id="rId2" Type="${PACKAGE}/relationships/metadata/core-properties" Target="docProps/core.xml"/></Relationships>`,
    'docProps/core.xml': `<cp:coreProperties xmlns:cp="${PACKAGE}/metadata/core-properties" xmlns:dc="http://purl.org/dc/elements/1.1/"><dc:creator>Kelvo</dc:creator></cp:coreProperties>`,
    'xl/workbook.xml': `<workbook xmlns="${MAIN}" xmlns:r="${OFFICE}"><sheets><sheet name="${SHEET_NAME}" sheetId="1" r:id="rId1"/></sheets><definedNames>${named('Print_Area', area)}${named('Print_Titles', '$1:$2')}</definedNames></workbook>`,
    'xl/_rels/workbook.xml.rels': `<Relationships xmlns="${PACKAGE}/relationships"><Relationship Id="rId1" Type="${OFFICE}/worksheet" Target="worksheets/sheet1.xml"/><Relationship Id="rId2" Type="${OFFICE}/styles" Target="styles.xml"/></Relationships>`,
    'xl/styles.xml': STYLES,
    'xl/worksheets/sheet1.xml': worksheet(rows, sheet.days.length),
  };
}

/** Of the column that many places after the first. */
const columnName = (index: number) => String.fromCharCode('A'.charCodeAt(0) + index);

function rowsOf({ title, days, rows, rules, remarks }: DutySheet): Row[] {
  const width = DAY_WIDTH * days.length;
  const longText = (label: string, text: string): Row => ({
    height: Math.max(44, countWrappedLines(text, width - 6) * 16 + 16),
    looks: [LABEL, LONG_TEXT],
    texts: [label, text],
    widest: 1,
  });
  return [
    {
      height: Math.max(38, countWrappedLines(title, width + DAY_WIDTH - 4) * 24),
      looks: [TITLE, TITLE],
      texts: [title],
      widest: 0,
    },
    { height: 28, looks: [HEADING, HEADING], texts: ['负责内容', ...days] },
    ...rows.map(({ task, cells }) => {
      const lines = [
        countWrappedLines(task, TASK_WIDTH - 2),
        ...cells.map((text) => countWrappedLines(text, DAY_WIDTH - 2)),
      ];
      const height = Math.max(35, Math.max(...lines) * 16 + 14);
      return { height, looks: [LABEL, CELL] as Row['looks'], texts: [task, ...cells] };
    }),
    longText('值日规章制度', rules),
    longText('备注', remarks),
  ];
}

const linesOfRow = ({ height }: Row) => Math.ceil(height / HIGHEST_ROW);
const linesOf = (rows: Row[]) => rows.reduce((sum, row) => sum + linesOfRow(row), 0);

/** Which cells of the sheet are one. */
function mergesOf(row: Row, first: number, dayCount: number): string[] {
  const end = first + linesOfRow(row) - 1;
  const { widest = dayCount } = row;
  const columns = Array.from({ length: widest + 1 }, (_, index) => {
    const last = index === widest ? dayCount : index;
    return `${columnName(index)}${first}:${columnName(last)}${end}`;
  });
  return end > first ? columns : columns.slice(widest).filter(() => widest < dayCount);
}

function worksheet(rows: Row[], dayCount: number): string {
  const last = columnName(dayCount);
  const firstLines = rows.map((_, index) => linesOf(rows.slice(0, index)) + 1);
  const merges = rows.flatMap((row, index) => mergesOf(row, firstLines[index] ?? 1, dayCount));
  const column = (min: number, max: number, width: number) =>
    `<col min="${min}" max="${max}" width="${width}" customWidth="1"/>`;
  return `<worksheet xmlns="${MAIN}"><sheetPr><pageSetUpPr fitToPage="1"/></sheetPr><dimension ref="A1:${last}${linesOf(rows)}"/>
<sheetViews><sheetView showGridLines="0" workbookViewId="0"><pane xSplit="1" ySplit="2" topLeftCell="B3" activePane="bottomRight" state="frozen"/></sheetView></sheetViews>
<sheetFormatPr defaultRowHeight="28" customHeight="1"/><cols>${column(1, 1, TASK_WIDTH)}${column(2, dayCount + 1, DAY_WIDTH)}</cols>
<sheetData>${rows.map((row, index) => rowXml(row, firstLines[index] ?? 1, dayCount)).join('\n')}</sheetData>
<mergeCells count="${merges.length}">${merges.map((cells) => `<mergeCell ref="${cells}"/>`).join('')}</mergeCells>
<printOptions horizontalCentered="1"/><pageMargins left="0.25" right="0.25" top="0.3" bottom="0.3" header="0" footer="0"/>
<pageSetup paperSize="9" orientation="portrait" fitToWidth="1" fitToHeight="1"/></worksheet>`;
}

function rowXml(row: Row, firstLine: number, dayCount: number): string {
  const [first, others] = row.looks;
  const count = linesOfRow(row);
  const lines = Array.from({ length: count }, (_, line) => {
    const number = firstLine + line;
    const cells = Array.from({ length: dayCount + 1 }, (_, index) => {
      const cell = `<c r="${columnName(index)}${number}" s="${index === 0 ? first : others}"`;
      const text = line === 0 && row.texts[index];
      return text ? `${cell} t="inlineStr"><is><t xml:space="preserve">${escapeXml(text)}</t></is></c>` : `${cell}/>`;
    });
    return `<row r="${number}" ht="${Math.ceil(row.height / count)}" customHeight="1">${cells.join('')}</row>`;
  });
  return lines.join('\n');
}

// XML has no place for most control characters, as a text pasted from elsewhere may hold them.
const escapeXml = (text: string) => escapeHtml(text.replace(/[^\t\n\r\P{Cc}]|[\uFFFE\uFFFF]/gu, ''));
