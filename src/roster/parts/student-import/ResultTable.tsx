import { useVirtualizer } from '@tanstack/react-virtual';
import { useMemo, useRef } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { Table } from '#core/kit/Table.tsx';
import { usePhone } from '#core/kit/use-phone.ts';
import { IMPORT_FIELDS, type ImportTaskRow, type StudentImportRow } from '../../contract/student-import.ts';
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

/** How each row fares. A school's list has thousands: only those in view are drawn. */
export function ResultTable({
  taskRows,
  rows,
}: {
  taskRows: readonly ImportTaskRow[] | null;
  rows: readonly StudentImportRow[];
}) {
  const scroller = useRef<HTMLDivElement>(null);
  const isPhone = usePhone();
  const known = useMemo(() => {
    const found = new Map(rows.map((row) => [String(row.originalRowNumber), row]));
    for (const row of rows) found.set(row.sourceRowRef, row);
    return found;
  }, [rows]);
  const virtualizer = useVirtualizer({
    count: taskRows?.length ?? 0,
    getScrollElement: () => scroller.current,
    estimateSize: () => ROW_HEIGHT,
    overscan: 8,
  });
  if (!taskRows?.length) return null;

  const items = virtualizer.getVirtualItems();
  const above = items[0]?.start ?? 0;
  const below = virtualizer.getTotalSize() - (items.at(-1)?.end ?? 0);
  return (
    <div ref={scroller} className="max-h-96 overflow-auto rounded-sheet border border-line [--top-bar:0px]">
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
          <Gap height={above} />
          {items.map(({ index, key }) => {
            const taskRow = taskRows[index];
            if (!taskRow) return null;
            const row = known.get(taskRow.sourceRowRef) ?? known.get(String(taskRow.originalRowNumber));
            const place = { ref: virtualizer.measureElement, 'data-index': index, 'aria-rowindex': index + 2 };
            return isPhone ? (
              <tr key={key} {...place}>
                <td colSpan={4} className="px-4! py-2.5!">
                  <PhoneResult taskRow={taskRow} row={row} />
                </td>
              </tr>
            ) : (
              <tr key={key} {...place}>
                <td>{taskRow.originalRowNumber}</td>
                <td>
                  <Action action={taskRow.action} />
                </td>
                <td className="py-2!">{problemOf(taskRow) ?? '—'}</td>
                <td className="py-2!">{row ? <RecognisedFields row={row} /> : null}</td>
              </tr>
            );
          })}
          <Gap height={below} />
        </tbody>
      </Table>
    </div>
  );
}

function problemOf({ errorCodes }: ImportTaskRow) {
  if (errorCodes.length === 0) return null;
  return <span className="text-bad text-small">{errorCodes.map(describeImportErrorCode).join('；')}</span>;
}

function PhoneResult({ taskRow, row }: { taskRow: ImportTaskRow; row: StudentImportRow | undefined }) {
  return (
    <div className="flex flex-col gap-1">
      <div className="flex items-center gap-3">
        第 {taskRow.originalRowNumber} 行
        <Action action={taskRow.action} />
      </div>
      {problemOf(taskRow)}
      {row ? <RecognisedFields row={row} /> : null}
    </div>
  );
}

/** Stands for the rows that are out of view. */
function Gap({ height }: { height: number }) {
  if (height <= 0) return null;
  return (
    <tr>
      <td colSpan={4} className="border-0! p-0!" style={{ height }} />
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

function RecognisedFields({ row }: { row: StudentImportRow }) {
  const texts = rowTexts(row);
  return (
    <span className="flex flex-wrap gap-x-3 text-ink-3 text-note">
      {IMPORT_FIELDS.map((field) => (
        <span key={field}>
          {IMPORT_FIELD_LABELS[field]}：{texts[field] ? <span className="text-ink">{texts[field]}</span> : '空'}
        </span>
      ))}
    </span>
  );
}
