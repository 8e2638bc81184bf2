/*
 * Offers tables for class management from three sources: a shelf of ready files listed in a
 * manifest, blank CSV files built in the browser, and links to tools inside the app. The shelf
 * depends on a fetched manifest and may be absent, while the templates and tool cards are drawn in
 * any case. A template turns into a file only when its button is clicked, so those downloads need
 * no request for a stored file.
 */
import { Armchair, ClipboardCheck, Download, FileSpreadsheet, ListChecks } from 'lucide-react';
import { csvFile } from '#core/files/csv-file.ts';
import { saveFile } from '#core/files/save-file.ts';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { cardGrid, ResourceCard, ResourceLinkButton } from '../ResourceCard.tsx';
import { TablesShelf, useShelves } from './TablesShelf.tsx';
import { type TableTemplate, tableTemplates } from './table-templates.ts';

/**
 * The manifest lies in this folder, and the shelf's file paths are resolved against it, so both
 * move together.
 */
const SHELF = '/resource-files/banzhuren-tables';
const MANIFEST = `${SHELF}/manifest.json`;

/** Only the head, as a line that ends. */
const downloadTableTemplate = ({ filename, headers }: TableTemplate) => saveFile(csvFile([headers, []]), filename);

export function TableResources() {
  // The same hook with the same manifest as in TablesShelf, so the sentence that mentions the
  // shelf goes by the same rule as the shelf itself: at least one entry.
  const hasShelf = useShelves(MANIFEST).length > 0;
  return (
    <Sheet>
      <SheetHead
        title="班务表格"
        description={`下载空白 CSV，可用 Excel、WPS 或 Numbers 打开${hasShelf ? '；下方书架收录班主任常用表格资料，可预览或下载。' : '。'}`}
      />
      <TablesShelf manifest={MANIFEST} folder={SHELF} />
      <div className={cardGrid}>
        {tableTemplates.map((template) => (
          <ResourceCard
            key={template.filename}
            icon={FileSpreadsheet}
            title={template.label}
            description={template.description}
          >
            <Button variant="secondary" size="sm" onClick={() => downloadTableTemplate(template)}>
              <Download />
              下载表格
            </Button>
          </ResourceCard>
        ))}
        <ResourceCard icon={ListChecks} title="值日表" description="按班级和值日岗位安排轮换。">
          <ResourceLinkButton to="/tools/duty">打开工具</ResourceLinkButton>
        </ResourceCard>
        <ResourceCard icon={ClipboardCheck} title="考勤点名" description="记录班级出勤，查看历史场次。">
          <ResourceLinkButton to="/class/attendance">打开工具</ResourceLinkButton>
        </ResourceCard>
        <ResourceCard icon={Armchair} title="座位表" description="编辑教室布局、排座并打印座位表。">
          <ResourceLinkButton to="/tools/seating">打开工具</ResourceLinkButton>
        </ResourceCard>
      </div>
    </Sheet>
  );
}
