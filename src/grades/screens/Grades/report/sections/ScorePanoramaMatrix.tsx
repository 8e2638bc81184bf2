/*
 * Draws a heat map with a line per student and a column per subject snapshot. The snapshots yield
 * both the list of students and, for each column, a map from student to score row; StudentLine
 * looks its student up in each map and HeatCell turns the result into text and colour. On screen
 * the students are paged, while in print they all appear at once. The name and the cells of a line
 * open the same student.
 */
import { useMemo, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Table } from '#core/kit/Table.tsx';
import { usePrinting } from '#core/kit/use-printing.ts';
import type { ExamScore } from '../../../../contract/scores.ts';
import { scoreStatusLabel } from '../../../../model/score-status.ts';
import { studentKey } from '../../../../model/statistics/score-rows.ts';
import {
  heatPercent,
  type PanoramaStudent,
  panoramaStudents,
  type SubjectSnapshot,
} from '../../../../model/statistics/subject-snapshots.ts';
import { NothingToShow } from '../AnalysisSection.tsx';
import type { Analysis } from '../use-analysis.ts';

/**
 * Page n, counted from 0, covers the students from n * 40 up to but not including (n + 1) * 40.
 */
const PAGE_ROWS = 40;
/** From here on the ground is so green that light text would be lost on it. */
const STRONG = 65;

/** From a faint red to a strong green, which is a deeper one in the dark theme. */
const heatColour = (percent: number) =>
  `hsl(${Math.min(145, Math.max(0, 1.45 * percent))} 72% var(--heat-light) / ${0.16 + percent / 145})`;

/** Every student in every subject. */
export function ScorePanoramaMatrix({ analysis }: { analysis: Analysis }) {
  const { snapshots } = analysis;
  // This is the page last asked for, which may lie beyond the end once the snapshots change.
  // Rendering goes by the clamped number below.
  const [page, setPage] = useState(0);
  // Paper has no buttons to turn pages, so printing skips the slice and hides the page count.
  const isPrinting = usePrinting();
  const students = useMemo(() => panoramaStudents(snapshots), [snapshots]);
  // The maps are built once per set of snapshots, so a cell costs one lookup and not a search
  // through the rows of its subject. If a student has two rows in a snapshot, the later one wins.
  const columns = useMemo(
    () =>
      snapshots.map((snapshot) => ({
        snapshot,
        byStudent: new Map(snapshot.rows.map((row) => [studentKey(row), row])),
      })),
    [snapshots],
  );
  // Index of the last page, counted from 0: 95 students need 3 pages, so it is 2. With no students
  // the subtraction gives -1, which is raised to 0 so that the text reads page 1 of 1.
  const last = Math.max(0, Math.ceil(students.length / PAGE_ROWS) - 1);
  // If page is 2 and the list shrinks to one page, this gives 0. The buttons step from this number
  // and not from page, so the first click takes effect at once. It is also the key of the table,
  // which is therefore mounted afresh on each page change.
  const shown = Math.min(page, last);
  return (
    <>
      <div className="flex items-center justify-end gap-2 px-5 pb-2.5 text-note max-md:px-4">
        <span className="mr-auto">
          共 {students.length} 人<span className="print:hidden">{` · 第 ${shown + 1} / ${last + 1} 页`}</span>
        </span>
        <Button variant="secondary" size="sm" disabled={shown === 0} onClick={() => setPage(shown - 1)}>
          上一页
        </Button>
        <Button variant="secondary" size="sm" disabled={shown === last} onClick={() => setPage(shown + 1)}>
          下一页
        </Button>
      </div>
      {students.length === 0 || columns.length === 0 ? (
        <NothingToShow>暂无足够的跨学科成绩记录。</NothingToShow>
      ) : (
        <Table key={shown} scroll="both" aria-label="成绩全景矩阵热力图" className="min-w-180">
          <thead>
            <tr>
              <th className="left-0 z-2!">学生</th>
              {columns.map(({ snapshot: { label, exam } }) => (
                <th key={exam.id} className="min-w-32 py-1.5! text-center!">
                  {label}
                  <span
                    className="block w-0 min-w-full font-normal text-badge text-ink-3"
                    data-tooltip={`${exam.title} · ${exam.occurredOn} · 满分 ${exam.fullScore}`}
                  >
                    <span className="block truncate">{exam.title}</span>
                    {exam.occurredOn}
                  </span>
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {(isPrinting ? students : students.slice(shown * PAGE_ROWS, (shown + 1) * PAGE_ROWS)).map((student) => (
              <StudentLine key={student.id} analysis={analysis} student={student} columns={columns} />
            ))}
          </tbody>
        </Table>
      )}
    </>
  );
}

function StudentLine({
  analysis,
  student: { id, name, studentNo, className },
  columns,
}: {
  analysis: Analysis;
  student: PanoramaStudent;
  /**
   * The maps are keyed by studentKey, so the id of a PanoramaStudent has to be that same key;
   * otherwise its cells would read as having no record. The heading uses the same array, which
   * keeps cells and titles aligned.
   */
  columns: readonly { snapshot: SubjectSnapshot; byStudent: ReadonlyMap<string, ExamScore> }[];
}) {
  const open = () => analysis.onOpenStudent({ studentId: id, fullName: name, studentNo });
  return (
    <tr>
      <th scope="row" className="sticky left-0 z-1 min-w-36 bg-inherit max-md:min-w-28">
        <button type="button" onClick={open} className="text-left transition-colors hover:text-primary">
          <span className="kit-name">{name}</span>
          <span className="block font-normal text-badge text-ink-3">{studentNo || className}</span>
        </button>
      </th>
      {columns.map(({ snapshot: { exam }, byStudent }) => (
        <HeatCell key={exam.id} row={byStudent.get(id)} fullScore={exam.fullScore} onOpen={open} />
      ))}
    </tr>
  );
}

/**
 * The ground colour comes from heatColour: 50 percent gives hue 72.5 at an opacity of about 0.5,
 * and 100 percent gives hue 145 at about 0.85. A cell without a percentage keeps the plain sunken
 * ground. From STRONG upwards the text changes to a dark green in the light theme.
 */
function HeatCell({ row, fullScore, onOpen }: { row: ExamScore | undefined; fullScore: number; onOpen: () => void }) {
  const percent = heatPercent(row, fullScore);
  // There are three cases: a percentage, a row without one, which shows its status, and no row at
  // all. The null test has to come first, since 0 percent is a real result and must not be taken
  // for a missing one.
  const text = percent === null ? (row ? scoreStatusLabel(row.scoreStatus) : '无记录') : `${percent}%`;
  return (
    <td className="border-line border-l p-0!">
      <button
        type="button"
        onClick={onOpen}
        data-tooltip={percent === null ? text : `${text} · ${row?.rawScore} / ${fullScore} 分`}
        className={classNames(
          'h-11 w-full bg-sunken/55 text-center text-small [--heat-light:48%] focus-visible:-outline-offset-2 dark:[--heat-light:30%]',
          percent === null ? 'text-ink-2' : percent < STRONG ? 'text-ink' : 'text-[#064e3b] dark:text-ink',
        )}
        style={percent === null ? undefined : { background: heatColour(percent) }}
      >
        {text}
      </button>
    </td>
  );
}
