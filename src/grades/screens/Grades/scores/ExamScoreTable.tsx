/*
 * Shows the scores of an exam page by page, as table rows or, on a phone, as a compact list.
 * ExamScoreTable cuts out the current page and passes it, with its own props, to one of the two
 * layouts, which share the parts for name, state and action. The page number is the only state
 * kept here. Clicks in a row go to the callbacks of the caller, which owns the scores and whatever
 * opens next.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { Table } from '#core/kit/Table.tsx';
import { usePhone } from '#core/kit/use-phone.ts';
import { usePrinting } from '#core/kit/use-printing.ts';
import type { Exam } from '../../../contract/exams.ts';
import type { ExamScore } from '../../../contract/scores.ts';
import { scoreStatusLabel } from '../../../model/score-status.ts';

const PAGE_ROWS = 40;
const NO_SCORES: ExamScore[] = [];

interface ExamScoreTableProps {
  /** null until they are read. */
  scores: readonly ExamScore[] | null;
  selectedExam: Exam | undefined;
  /** What there is to say of them. */
  scoreNotice: string;
  /** The exam has scores, whatever the filters leave of them. */
  hasScores: boolean;
  /**
   * Takes an id, as only a row with a record can be corrected. onEnter takes the whole row,
   * because such a row has no id yet.
   */
  onCorrect: (scoreId: string) => void;
  onEnter: (row: ExamScore) => void;
  onOpenHistory: (row: ExamScore) => void;
}

/** One row for each student of an exam. For other rows the page makes a new one, which begins at the first page. */
export function ExamScoreTable(props: ExamScoreTableProps) {
  const { scores, selectedExam } = props;
  const [page, setPage] = useState(0);
  const isPhone = usePhone();
  const isPrinting = usePrinting();
  // Lets the paging below work while scores is still null. The count in the head reads scores
  // itself, so it shows a dash until they are read and 0 only for an empty result.
  const rows = scores ?? NO_SCORES;
  // Counted from zero: 85 rows give ceil(85 / 40) - 1 = 2, shown as page 3. No rows would give -1,
  // hence the floor of 0, which reads as page 1 of 1.
  const lastPage = Math.max(0, Math.ceil(rows.length / PAGE_ROWS) - 1);
  // The rows can become fewer while page stays as it was, for instance after a reload. The limit
  // is applied at each render, and both buttons count from shownPage, so a page number beyond the
  // end needs no extra clicks to get back.
  const shownPage = Math.min(page, lastPage);
  // On paper there is no paging, so all rows are drawn. On screen, page index 2 of 85 rows takes
  // slice(80, 120), which holds the last 5.
  const shown = isPrinting ? rows : rows.slice(shownPage * PAGE_ROWS, (shownPage + 1) * PAGE_ROWS);
  const Rows = isPhone ? ScoreList : ScoreRows;
  return (
    <Sheet>
      <SheetHead title={selectedExam ? `${selectedExam.title} · 成绩明细` : '成绩明细'}>
        {selectedExam ? <span className="text-small">满分 {selectedExam.fullScore}</span> : null}
      </SheetHead>
      <div className="-mt-2 flex flex-wrap items-center gap-x-4 gap-y-2 px-5 pb-3 text-note max-md:px-4">
        <p role="status" className="text-ink-3">
          {props.scoreNotice}
        </p>
        <div className="ml-auto flex items-center gap-2">
          当前范围 {scores ? scores.length : '—'} 人
          <span className="print:hidden">{`· 第 ${shownPage + 1} / ${lastPage + 1} 页`}</span>
          <Button variant="secondary" size="sm" disabled={shownPage === 0} onClick={() => setPage(shownPage - 1)}>
            上一页
          </Button>
          <Button
            variant="secondary"
            size="sm"
            disabled={shownPage === lastPage}
            onClick={() => setPage(shownPage + 1)}
          >
            下一页
          </Button>
        </div>
      </div>
      <Rows {...props} shown={shown} />
      {scores?.length === 0 ? (
        <p className="border-line border-t text-balance px-5 py-6 text-center text-small">
          {props.hasScores ? '当前筛选没有匹配成绩，调整班级、学生或状态筛选后重试。' : '暂无成绩记录。'}
        </p>
      ) : null}
    </Sheet>
  );
}

/**
 * shown is the part to draw. The scores that come along in the props are the full set, so a layout
 * must not map over those.
 */
type RowsProps = ExamScoreTableProps & { shown: readonly ExamScore[] };

/**
 * A row without a record has the id null, so student and class together make its key. The class is
 * part of it to keep rows apart if a student appears in two classes.
 */
const keyOf = ({ id, studentId, classGroupId }: ExamScore) => id ?? `${studentId}:${classGroupId}`;

function ScoreRows({ shown, ...props }: RowsProps) {
  return (
    <Table>
      <thead>
        <tr>
          <th>学生</th>
          <th>学号</th>
          <th>班级</th>
          <th>状态</th>
          <th data-number>分数</th>
          <th data-number className="print:hidden">
            操作
          </th>
        </tr>
      </thead>
      <tbody>
        {shown.map((row) => (
          <tr key={keyOf(row)}>
            <th scope="row">
              <StudentName row={row} {...props} />
            </th>
            <td className="font-mono">{row.studentNo || '—'}</td>
            <td>{row.className || '—'}</td>
            <td>
              <ScoreState row={row} />
            </td>
            <td data-number className="text-ink">
              {row.rawScore ?? '—'}
            </td>
            <td data-number className="print:hidden">
              <ScoreAction row={row} {...props} />
            </td>
          </tr>
        ))}
      </tbody>
    </Table>
  );
}

function ScoreList({ shown, ...props }: RowsProps) {
  return (
    <ul>
      {shown.map((row) => (
        <li key={keyOf(row)} className="flex min-h-14 items-center gap-3 border-line border-t px-4 py-2">
          <div className="min-w-0 flex-1">
            <StudentName row={row} {...props} />
            <p className="text-note">
              {[row.studentNo, row.className].filter(Boolean).join(' · ') || '未填写学号或班级'}
            </p>
          </div>
          <div className="text-right">
            <p className="font-semibold text-ink">{row.rawScore ?? '—'}</p>
            <p className="text-note">
              <ScoreState row={row} />
            </p>
          </div>
          <span className="w-14 text-center">
            <ScoreAction row={row} {...props} />
          </span>
        </li>
      ))}
    </ul>
  );
}

function StudentName({ row, onOpenHistory }: ExamScoreTableProps & { row: ExamScore }) {
  return (
    <button
      type="button"
      onClick={() => onOpenHistory(row)}
      className="font-semibold text-ink transition-colors hover:text-primary"
    >
      <span className="kit-name">{row.fullName}</span>
    </button>
  );
}

const ScoreState = ({ row: { scoreStatus } }: { row: ExamScore }) => (
  <span className={scoreStatus === 'PRESENT' ? 'text-good' : 'text-warn'}>{scoreStatusLabel(scoreStatus)}</span>
);

/**
 * The id decides which of two actions a row offers: null means a first score is entered, anything
 * else means the record is corrected. Each case looks at its own permission only, so a row without
 * a record shows a dash when canEnter is false, even if canCorrect is true.
 */
function ScoreAction({ row, onCorrect, onEnter }: ExamScoreTableProps & { row: ExamScore }) {
  const { id, canEnter, canCorrect, fullName } = row;
  if (id === null ? !canEnter : !canCorrect) return '—';
  return (
    <Button
      variant="ghost"
      size="sm"
      className="md:-mr-2.5"
      aria-label={id === null ? `补录${fullName}的成绩` : `修订${fullName}的成绩`}
      onClick={() => (id === null ? onEnter(row) : onCorrect(id))}
    >
      {id === null ? '补录' : '修订'}
    </Button>
  );
}
