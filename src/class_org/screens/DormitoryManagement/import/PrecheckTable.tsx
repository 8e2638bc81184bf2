/*
 * Lists import rows with their result, their problems, the recognized fields and the matched
 * student, both before and after a commit. Before it, a row shows the action from matching;
 * afterwards the outcome of its write takes over, found by `sourceRowRef`. Only the rows that
 * `useRowsInView` names are rendered, with gaps above and below standing for the others. On a
 * phone the same cells are stacked in a single one.
 */
import { type ReactNode, useState } from 'react';
import { Select } from '#core/kit/Select.tsx';
import { StatusBadge, type StatusBadgeTone } from '#core/kit/StatusBadge.tsx';
import { Table } from '#core/kit/Table.tsx';
import { usePhone } from '#core/kit/use-phone.ts';
import { RowGap, useRowsInView } from '#core/kit/use-rows-in-view.tsx';
import type {
  DormitoryImportAction,
  DormitoryImportOutcome,
  MatchedImportRow,
} from '../../../model/dormitory/import-rows.ts';
import type { DormitoryStudentEntry } from '../../../model/dormitory/occupancy.ts';
import { normalizeDormitoryText } from '../../../model/dormitory/room-numbers.ts';
import type { CommittedImport } from './use-dormitory-import.ts';

/**
 * A row has an action from matching, and once it was sent also a status from the write. Both are
 * shown in the same column.
 */
type Result = DormitoryImportAction | DormitoryImportOutcome['status'];

/**
 * The `Record` type makes the compiler ask for a label and a tone as soon as either union gains a
 * member.
 */
const RESULTS: Record<Result, { label: string; tone: StatusBadgeTone }> = {
  UPDATE: { label: '待更新', tone: 'warning' },
  UNCHANGED: { label: '无需更新', tone: 'muted' },
  INVALID: { label: '需处理', tone: 'danger' },
  UPDATED: { label: '已导入', tone: 'success' },
  FAILED: { label: '失败', tone: 'danger' },
};
/**
 * Given to `useRowsInView` together with the number of rows; the rendered rows also report to it
 * through `measure`.
 */
const ROW_HEIGHT = 60;
/**
 * The order must be that of `cells` below, which is read by position. The texts serve as keys as
 * well, so they have to differ from each other.
 */
const COLUMNS = ['行号', '结果', '问题', '识别的字段', '匹配学生'];

/**
 * The number tells students of the same name apart.
 */
const nameWithNumber = ({ fullName, studentNo }: DormitoryStudentEntry) => `${fullName} · ${studentNo}`;

/** How each row of the list fares. With `onChoose` another student can be taken for it. */
export function PrecheckTable({
  rows,
  committed,
  students = [],
  disabled = false,
  onChoose,
  emptyText,
}: {
  rows: readonly MatchedImportRow[];
  committed?: CommittedImport;
  students?: readonly DormitoryStudentEntry[];
  disabled?: boolean;
  onChoose?: (rowRef: string, studentId: string) => void;
  emptyText: string;
}) {
  const isPhone = usePhone();
  const { attachScroller, measure, indexes, above, below } = useRowsInView(rows.length, ROW_HEIGHT);
  // `new Map(undefined)` is empty, so before a commit no row finds an outcome and each falls back
  // to its action.
  const outcomes = new Map(committed?.outcomes.map((outcome) => [outcome.sourceRowRef, outcome]));
  // Holds every room that has a capacity result, expanded or not.
  const grownRooms = new Set(committed?.capacityResults.map(({ room }) => room));

  /** A room that was too small has grown meanwhile. */
  function problemsOf({ issues, dormitory }: MatchedImportRow, outcome: DormitoryImportOutcome | undefined): string {
    // For a row that failed, the warning about capacity gives way to the reason of the failure.
    // The room text of the row is normalized first because it is compared with the room names of
    // the capacity results.
    const isSettled = outcome?.status === 'FAILED' || grownRooms.has(normalizeDormitoryText(dormitory));
    // Only the capacity issue can be dropped. Any other issue stays, even when the row was
    // written.
    const left = issues.filter(({ code }) => code !== 'ROOM_OVER_CAPACITY' || !isSettled);
    const texts = left.map(({ message }) => message);
    // The failure comes last. A failed row whose only issue was ROOM_OVER_CAPACITY therefore shows
    // nothing but the message of its outcome.
    if (outcome?.status === 'FAILED') texts.push(outcome.message);
    return texts.join('；');
  }

  return (
    <div ref={attachScroller} className="max-h-80 overflow-auto rounded-sheet border border-line [--top-bar:0px]">
      <Table aria-rowcount={rows.length + 1}>
        <thead className="max-md:sr-only">
          <tr>
            {COLUMNS.map((column) => (
              <th key={column}>{column}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          <RowGap height={above} columns={COLUMNS.length} />
          {indexes.map((index) => {
            const row = rows[index];
            // An index without a row behind it renders nothing instead of failing.
            if (!row) return null;
            const outcome = outcomes.get(row.sourceRowRef);
            // The outcome wins over the action: an UPDATE row that was written shows 已导入, while an
            // INVALID row without an outcome keeps 需处理.
            const { label, tone } = RESULTS[outcome?.status ?? row.action];
            // One entry for each of `COLUMNS`, in the same order. The elements carry keys because
            // the phone layout renders part of this array directly.
            const cells: ReactNode[] = [
              row.originalRowNumber,
              <StatusBadge key="result" tone={tone}>
                {label}
              </StatusBadge>,
              <span key="problems" className="text-small max-md:empty:hidden md:empty:before:content-['—']">
                {problemsOf(row, outcome)}
              </span>,
              <span key="fields" className="flex flex-wrap gap-x-3 text-ink-3 text-note">
                <FieldText label="学号" text={row.studentNo} />
                <FieldText label="姓名" text={row.fullName} />
                <FieldText label="宿舍号" text={row.dormitory} />
              </span>,
              onChoose ? (
                <StudentChoice
                  key="student"
                  row={row}
                  students={students}
                  disabled={disabled}
                  onChange={(id) => onChoose(row.sourceRowRef, id)}
                />
              ) : row.matchedStudent ? (
                nameWithNumber(row.matchedStudent)
              ) : (
                '未匹配'
              ),
            ];
            // On a phone, row number and result share the first line, and the problems, the fields
            // and the student follow beneath.
            const [number, result, ...details] = cells;
            // ARIA counts rows from 1 and the header is the first, so index 0 becomes row 2. The
            // total given to the table includes the header for the same reason. Since most rows
            // may be absent from the page, their position has to be stated.
            return (
              <tr key={row.sourceRowRef} ref={measure} data-index={index} aria-rowindex={index + 2}>
                {isPhone ? (
                  <td colSpan={COLUMNS.length} className="px-4! py-2.5!">
                    <div className="flex flex-col items-start gap-1">
                      <span className="flex items-center gap-3">
                        第 {number} 行 {result}
                      </span>
                      {details}
                    </div>
                  </td>
                ) : (
                  COLUMNS.map((column, cell) => (
                    <td key={column} className="py-2!">
                      {cells[cell]}
                    </td>
                  ))
                )}
              </tr>
            );
          })}
          <RowGap height={below} columns={COLUMNS.length} />
          {rows.length === 0 && (
            <tr>
              <td colSpan={COLUMNS.length} className="text-center! text-ink-3">
                {emptyText}
              </td>
            </tr>
          )}
        </tbody>
      </Table>
    </div>
  );
}

/**
 * An empty field reads 空 and keeps the paler colour around it, so a missing value stands out from
 * a recognized one.
 */
const FieldText = ({ label, text }: { label: string; text: string }) => (
  <span>
    {label}：<span className={text && 'text-ink'}>{text || '空'}</span>
  </span>
);

/** It holds the whole class only once somebody turns to it: a long list has hundreds of them. */
function StudentChoice({
  row: { originalRowNumber, matchedStudent },
  students,
  disabled,
  onChange,
}: {
  row: MatchedImportRow;
  students: readonly DormitoryStudentEntry[];
  disabled: boolean;
  onChange: (studentId: string) => void;
}) {
  // Once true it stays so for as long as this select is mounted.
  const [isFilled, setFilled] = useState(false);
  // Called on pointer enter, pointer down and focus, so that mouse, touch and keyboard each fill
  // the list.
  const fill = () => setFilled(true);
  // Until then the matched student is the only one offered, because the select needs an option for
  // its current value.
  const offered = isFilled ? students : matchedStudent ? [matchedStudent] : [];
  return (
    <Select
      small
      aria-label={`第 ${originalRowNumber} 行的匹配学生`}
      className="w-48 max-w-full"
      disabled={disabled}
      value={matchedStudent?.id ?? ''}
      onPointerEnter={fill}
      onPointerDown={fill}
      onFocus={fill}
      onChange={(event) => onChange(event.target.value)}
    >
      <option value="">未匹配</option>
      {offered.map((student) => (
        <option key={student.id} value={student.id}>
          {nameWithNumber(student)}
        </option>
      ))}
    </Select>
  );
}
