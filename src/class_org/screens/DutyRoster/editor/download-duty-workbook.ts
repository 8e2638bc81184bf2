import { XLSX } from '#core/files/office-types.ts';
import { saveFile } from '#core/files/save-file.ts';
import type { DutySheet } from '../../../model/duty/duty-sheet.ts';

export async function downloadDutyWorkbook(sheet: DutySheet): Promise<void> {
  const { buildDutyWorkbook } = await import('../../../model/duty/duty-workbook.ts');
  const name = sheet.title.replace(/[\p{Cc}\\/:*?"<>|]/gu, '_') || '卫生值日表';
  saveFile(new Blob([buildDutyWorkbook(sheet)], { type: XLSX }), `${name}.xlsx`);
}
