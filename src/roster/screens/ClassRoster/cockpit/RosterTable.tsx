/*
 * Shows the roster as a table in a scrolling box, with heads that sort and filter, and an index of
 * letters beside it when names run from A to Z. Heads write to filter.change, and the new order
 * comes back through cockpit.students. A container query on the box hides columns as room gets
 * scarce, and the share of long names shifts widths through a data attribute. Rows are memoised,
 * so RosterTable works out what concerns a single row and hands down plain values and lasting
 * functions.
 */
import { memo, useCallback, useMemo, useRef, useState } from 'react';
import { chainWheel } from '#core/kit/chain-wheel-scroll.ts';
import { classNames } from '#core/kit/class-names.ts';
import { Table } from '#core/kit/Table.tsx';
import { useGradually } from '#core/kit/use-gradually.ts';
import { keepPlaceInBox } from '#shell/frame/place-in-box.ts';
import type { CockpitStudentRow } from '../../../contract/roster-overview.ts';
import { buildAlphabetSections } from '../../../model/student-alphabet.ts';
import { AlphabetIndexNav } from '../../../parts/AlphabetIndexNav.tsx';
import { GenderMark } from '../../../parts/GenderMark.tsx';
import { ClassPositionsEditor } from '../student/ClassPositionsEditor.tsx';
import { ClubTagChips } from '../student/TagChips.tsx';
import { CockpitSortHeader } from './CockpitSortHeader.tsx';
import { ATTENDANCE_FILTER, ColumnFilterMenu } from './ColumnFilterMenu.tsx';
import { RecentHomeworkDots } from './RecentHomeworkDots.tsx';
import { RowActions, type StudentActions } from './RowActions.tsx';
import { RowFace } from './RowFace.tsx';
import { SchoolType, TodayAttendanceChip } from './RowFacts.tsx';
import { isPressOnRow } from './row-press.ts';
import type { Cockpit } from './use-cockpit.ts';

/**
 * The same values as the list in ColumnFilterMenu, as both end up in the query, but with labels
 * that name the completion rate: the head here speaks only of the last five homeworks.
 */
const HOMEWORK_FILTER = [
  { value: 'ALL', label: '全部' },
  { value: 'BELOW_60', label: '完成率低于 60%' },
  { value: 'BETWEEN_60_99', label: '完成率 60%–99%' },
  { value: 'COMPLETE', label: '完成率 100%' },
] as const;

/**
 * The width of each column with its distance, and which go where the table has less room than all need: the least needed
 * first. Fixed, so that nothing moves when a row loads or is pointed at. Where a name is long, names take all that is left.
 */
const columns = {
  name: 'w-36 print:w-34 not-print:in-data-long-names:w-auto',
  studentNo: 'w-26 print:w-24 not-print:@max-[606px]:hidden',
  positions: 'w-28 not-print:@max-[502px]:hidden',
  schoolType: 'w-22 print:w-20 not-print:@max-[694px]:hidden',
  attendance: 'w-18.5',
  homework: 'w-27 print:w-25',
  clubs: 'w-22.5 print:w-auto not-print:@max-[784px]:hidden not-print:in-data-[long-names=most]:@max-[812px]:hidden',
  actions: 'sticky right-0 not-print:@max-[390px]:hidden print:hidden',
};

export function RosterTable({ cockpit, actions }: { cockpit: Cockpit; actions: StudentActions }) {
  const { students, filter } = cockpit;
  const { sort, order, attendance, homework } = filter.query;
  // The index needs the names in rising order. In any other order the students of one letter are
  // scattered, and a jump to a letter would not lead to its group.
  const hasLetters = sort === 'NAME' && order === 'ASC';
  // Names of more than four characters count as long. Among 50 students, 26 long names give 'most'
  // but 25 give 'some', as half is not enough. With none the attribute is left off and the name
  // column keeps its fixed width.
  const longNames = students.filter(({ fullName }) => fullName.length > 4).length;
  // As in classes of Uyghur or Tibetan children: their names have the room of the clubs before they end with dots.
  const share = longNames > students.length / 2 ? 'most' : 'some';
  // Called even when the letters are shown and its result is unused, since a hook may not depend
  // on a condition.
  const gradual = useGradually(students);
  // The letters lead to rows anywhere in the list, from the start.
  const shown = hasLetters ? students : gradual;
  const scroller = useRef<HTMLDivElement>(null);
  // True while the table is taller than its box; only then does the footer tell that one can
  // scroll.
  const [scrolls, setScrolls] = useState(false);
  // React calls this with the element and later calls the function it returns. The empty
  // dependency list keeps it the same function; a new one on each render would make React undo and
  // repeat the whole setup each time.
  const attachScroller = useCallback((element: HTMLDivElement) => {
    scroller.current = element;
    const release = chainWheel(element);
    const leave = keepPlaceInBox(element, 'roster');
    // Compares the content's height with the visible one: 900 in a box of 600 gives true, 400
    // gives false. Both are read from the element at each change of size, so nothing has to be
    // remembered between calls.
    const watcher = new ResizeObserver(() => setScrolls(element.scrollHeight > element.clientHeight));
    // The children are watched as well as the box. Once the box has reached its greatest height,
    // further rows make only the table grow, and the box alone would report nothing.
    for (const part of [element, ...element.children]) watcher.observe(part);
    // Undoes the three steps when the box goes away, or the observer and the handlers would
    // outlive it. chainWheel may return nothing, hence the optional call.
    return () => {
      release?.();
      leave();
      watcher.disconnect();
    };
  }, []);
  // Worked out from the full list and not from the rows drawn so far, so the index knows every
  // section at once. It is kept until the students change: selecting one or toggling the footer
  // does not sort them into letters again.
  const { sections, anchorByRowId } = useMemo(
    () =>
      buildAlphabetSections(
        students,
        (student) => student.fullName,
        (student) => student.studentId,
        'class-cockpit-table',
      ),
    [students],
  );
  const sorting = {
    sort,
    order,
    // Column and direction go into one change, so the query never holds the new column with the
    // old direction.
    onSort: (column: typeof sort, direction: typeof order) => filter.change({ sort: column, order: direction }),
  };

  // The last column grows from w-16 to w-43 in the archive, where RowActions shows three choices
  // in place of one. The head and the cells of a column that can be hidden take the same entry of
  // columns, as hiding one without the other would shift the rest of the row.
  return (
    <>
      <div className="flex">
        <div
          ref={attachScroller}
          className="@container relative max-h-[62vh] min-w-0 flex-1 overflow-auto [--top-bar:0px]"
        >
          <Table className="table-fixed" data-long-names={longNames > 0 ? share : undefined}>
            <thead>
              <tr>
                <th className={columns.name}>
                  <CockpitSortHeader column="NAME" label="姓名" {...sorting} />
                </th>
                <th className={columns.studentNo}>
                  <CockpitSortHeader column="STUDENT_NO" label="学号" {...sorting} />
                </th>
                <th className={columns.positions}>班级职务</th>
                <th className={columns.schoolType}>在校类型</th>
                <th className={columns.attendance}>
                  <ColumnFilterMenu
                    label="出勤"
                    value={attendance}
                    options={ATTENDANCE_FILTER}
                    onChange={(value) => filter.change({ attendance: value })}
                  />
                </th>
                <th className={columns.homework}>
                  <ColumnFilterMenu
                    label="近5次作业"
                    value={homework}
                    options={HOMEWORK_FILTER}
                    onChange={(value) => filter.change({ homework: value })}
                  />
                </th>
                <th className={columns.clubs}>社团信息</th>
                <th
                  data-number
                  className={classNames(columns.actions, filter.query.view === 'ARCHIVED' ? 'w-43' : 'w-16')}
                >
                  操作
                </th>
              </tr>
            </thead>
            <tbody>
              {shown.map((student) => (
                <StudentRow
                  key={student.studentId}
                  anchorId={anchorByRowId.get(student.studentId)}
                  student={student}
                  isSelected={cockpit.selected?.studentId === student.studentId}
                  isEditable={cockpit.canEdit(student)}
                  todayDate={cockpit.load.data?.teachingDays.at(-1)}
                  onSelect={cockpit.select}
                  onSavePositions={cockpit.savePositions}
                  {...actions}
                />
              ))}
            </tbody>
          </Table>
        </div>
        {hasLetters && <AlphabetIndexNav sections={sections} scrollContainerRef={scroller} className="pt-9" />}
      </div>
      {scrolls && (
        <footer className="print:hidden border-line border-t px-5 py-2 text-center text-ink-3 text-note">
          上下滚动查看全部
        </footer>
      )}
    </>
  );
}

/**
 * Compared one by one by memo, so a prop made anew on each render would defeat it. That is why the
 * row gets single values and not the cockpit itself.
 */
interface StudentRowProps extends StudentActions {
  student: CockpitStudentRow;
  /**
   * Becomes the id of the table row, the target the letters jump to; undefined leaves the row
   * without an id.
   */
  anchorId?: string;
  /**
   * When the selection moves, this changes for two rows, the one left and the one chosen.
   */
  isSelected: boolean;
  isEditable: boolean;
  todayDate?: string;
  onSelect: Cockpit['select'];
  onSavePositions: Cockpit['savePositions'];
}

/** Drawn again only when something of its own has changed: choosing a student must not cost fifty rows. */
const StudentRow = memo(function StudentRow({ student, anchorId, isSelected, ...row }: StudentRowProps) {
  // A student number of up to eight characters has the normal size; from nine on it is set smaller
  // and gives up its right padding to stay on one line. A missing one is shown as a dash.
  const { studentId, studentNo, fullName, gender } = student;
  const nameButton = useRef<HTMLButtonElement>(null);
  // Passes the name's button with the student for a press on the row as well. Presses on the
  // editor, the links and the buttons bubble up to the row, so its handler lets isPressOnRow
  // decide which of them select.
  const select = () => row.onSelect(student, nameButton.current);
  // A press anywhere selects; the keyboard has the name, which is a button.
  return (
    <tr
      id={anchorId}
      aria-selected={isSelected}
      onClick={(event) => isPressOnRow(event) && select()}
      className="cursor-pointer scroll-mt-9"
    >
      <th scope="row">
        <span className="flex items-center gap-1.75">
          <RowFace student={student} className="size-7 print:hidden" />
          <button
            ref={nameButton}
            type="button"
            aria-label={`预览${fullName}的学生档案卡片`}
            onClick={select}
            className="min-w-0"
          >
            <span className="kit-name">{fullName}</span>
          </button>
          <GenderMark gender={gender} />
        </span>
      </th>
      <td
        className={classNames(
          columns.studentNo,
          '[overflow-wrap:anywhere]',
          // As schools have them: a year, a class and a number, up to 12 digits on one line.
          studentNo && studentNo.length > 8 && 'pr-0! text-note',
        )}
      >
        {studentNo || '—'}
      </td>
      <td className={columns.positions}>
        <ClassPositionsEditor student={student} editable={row.isEditable} onSave={row.onSavePositions} />
      </td>
      <td className={columns.schoolType}>
        <SchoolType student={student} />
      </td>
      <td>
        <TodayAttendanceChip student={student} todayDate={row.todayDate} />
      </td>
      <td>
        <RecentHomeworkDots studentId={studentId} />
      </td>
      <td className={columns.clubs}>
        <ClubTagChips tags={student.clubTags} />
      </td>
      <td data-number className={classNames(columns.actions, 'bg-inherit')}>
        <RowActions student={student} onRestore={row.onRestore} onDelete={row.onDelete} />
      </td>
    </tr>
  );
});
