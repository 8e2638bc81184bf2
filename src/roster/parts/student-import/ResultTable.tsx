import { type ReactNode, type Ref, useMemo } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { Table } from '#core/kit/Table.tsx';
import { usePhone } from '#core/kit/use-phone.ts';
import { RowGap, useRowsInView } from '#core/kit/use-rows-in-view.tsx';
import { dayText, shanghaiDateOf } from '#core/time/school-dates.ts';
import {
  IMPORT_FIELDS,
  type ImportTaskRow,
  type SmartPreviewResult,
  type StudentImportRow,
} from '../../contract/student-import.ts';
import { describeImportErrorCode } from '../../model/import/import-errors.ts';
import { IMPORT_FIELD_LABELS } from '../../model/import/import-fields.ts';
import { rowTexts } from '../../model/import/row-texts.ts';

const RESULTS: Record<string, { label: string; dot: string }> = {
  CREATED: { label: '新建', dot: 'bg-good' },
  UPDATED: { label: '更新', dot: 'bg-warn' },
  SKIPPED: { label: '已存在，跳过', dot: 'bg-field' },
  FAILED: { label: '失败', dot: 'bg-bad' },
};
const ROW_HEIGHT = 60;
const NO_ANOMALIES: SmartPreviewResult['anomalies'] = [];

/** How each row fares. A school's list has thousands: only those in view are drawn. */
export function ResultTable({
  taskRows,
  rows,
  anomalies = NO_ANOMALIES,
}: {
  taskRows: readonly ImportTaskRow[] | null;
  rows: readonly StudentImportRow[];
  /** Cells that recognition was not sure of. */
  anomalies?: SmartPreviewResult['anomalies'];
}) {
  const byRef = useMemo(() => new Map(rows.map((row) => [row.sourceRowRef, row])), [rows]);
  const doubts = useMemo(() => new Set(anomalies.map(({ rowNumber, field }) => `${rowNumber} ${field}`)), [anomalies]);
  const { attachScroller, measure, indexes, above, below } = useRowsInView(taskRows?.length ?? 0, ROW_HEIGHT);
  if (!taskRows?.length) return null;

  return (
    <div ref={attachScroller} className="max-h-96 overflow-auto rounded-sheet border border-line [--top-bar:0px]">
      <Table aria-rowcount={taskRows.length + 1}>
        <thead className="max-md:sr-only">
          <tr>
            <th>行号</th>
            <th>结果</th>
            <th>问题</th>
            <th>识别的字段</th>
          </tr>
        </thead>
        <tbody>
          <RowGap height={above} columns={4} />
          {indexes.map((index) => {
            const taskRow = taskRows[index];
            if (!taskRow) return null;
            const row =
              byRef.get(taskRow.sourceRowRef) ??
              rows.find(({ originalRowNumber }) => originalRowNumber === taskRow.originalRowNumber);
            return (
              <ResultRow key={index} ref={measure} index={index} taskRow={taskRow}>
                {row ? <RecognisedFields row={row} doubts={doubts} /> : null}
              </ResultRow>
            );
          })}
          <RowGap height={below} columns={4} />
        </tbody>
      </Table>
    </div>
  );
}

function ResultRow({
  ref,
  index,
  taskRow: { originalRowNumber, action, errorCodes, fileArchivedAt },
  children: fields,
}: {
  ref: Ref<HTMLTableRowElement>;
  index: number;
  taskRow: ImportTaskRow;
  children: ReactNode;
}) {
  const isPhone = usePhone();
  const place = { ref, 'data-index': index, 'aria-rowindex': index + 2 };
  const problem =
    errorCodes.length > 0 ? (
      <span className="text-bad text-small">{errorCodes.map(describeImportErrorCode).join('；')}</span>
    ) : fileArchivedAt ? (
      <span className="text-small text-warn">沿用本校旧档案（{dayText(shanghaiDateOf(fileArchivedAt))}归档）</span>
    ) : null;
  if (isPhone) {
    return (
      <tr {...place}>
        <td colSpan={4} className="px-4! py-2.5!">
          <div className="flex flex-col gap-1">
            <div className="flex items-center gap-3">
              第 {originalRowNumber} 行
              <Action action={action} />
            </div>
            {problem}
            {fields}
          </div>
        </td>
      </tr>
    );
  }
  return (
    <tr {...place}>
      <td>{originalRowNumber}</td>
      <td>
        <Action action={action} />
      </td>
      <td className="py-2!">{problem ?? '—'}</td>
      <td className="py-2!">{fields}</td>
    </tr>
  );
}

function Action({ action }: { action: string }) {
  const { label, dot } = RESULTS[action] ?? { label: action, dot: 'bg-field' };
  return (
    <span className="inline-flex items-center gap-1.5 whitespace-nowrap">
      <span className={classNames('size-2 rounded-full', dot)} />
      {label}
    </span>
  );
}

function RecognisedFields({ row, doubts }: { row: StudentImportRow; doubts: ReadonlySet<string> }) {
  const texts = rowTexts(row);
  return (
    <span className="flex flex-wrap gap-x-3 text-ink-3 text-note">
      {IMPORT_FIELDS.map((field) => (
        <span key={field}>
          {IMPORT_FIELD_LABELS[field]}：
          {doubts.has(`${row.originalRowNumber} ${field}`) ? (
            <span className="rounded-stamp bg-warn-soft px-1 text-warn">{texts[field] || '空'}（待核对）</span>
          ) : (
            <span className={texts[field] && 'text-ink'}>{texts[field] || '空'}</span>
          )}
        </span>
      ))}
    </span>
  );
}
