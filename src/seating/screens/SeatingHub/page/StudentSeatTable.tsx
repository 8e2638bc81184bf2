/*
 * Lists the class in a searchable table with gender, height and seat. Seats come from the shown
 * plan, heights from the profile snapshot, and the search text and sort order from the shared view
 * state, so the component keeps no state of its own. The data passes through three memoised steps:
 * a row for each student, then the matching rows in order, then the letter sections for the index
 * beside the table. Typing in the search box changes only the inputs of the last two.
 */
import { useMemo } from 'react';
import { SearchBox } from '#core/kit/SearchBox.tsx';
import { Table } from '#core/kit/Table.tsx';
import { buildAlphabetSections } from '#roster/model/student-alphabet.ts';
import { nextSortOrder, sortStudents } from '#roster/model/student-order.ts';
import { matchesStudentQuery } from '#roster/model/student-search.ts';
import { AlphabetIndexNav } from '#roster/parts/AlphabetIndexNav.tsx';
import { StudentSortHead } from '#roster/parts/StudentSortHead.tsx';
import { seatLabelOf } from '../../../model/seat-grid.ts';
import { useSeatingView } from '../seating-view.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { useShownPlan } from './use-shown-plan.ts';

const GENDERS = { M: '男', F: '女' };

/** Everybody in the class with the seat that the shown plan has for them. */
export function StudentSeatTable() {
  const { students, profileSnapshot } = useSeatingWorkbench().draft.input;
  const { tableSearch: search, tableOrder: order, show } = useSeatingView();
  const { layout, result } = useShownPlan();

  const rows = useMemo(() => {
    const seats = new Map(layout.seats.map((seat) => [seat.seatId, seatLabelOf(seat)]));
    // Two lookups lead from student to seat label: assignment to seat id, then seat id to label.
    // Without a result the map is empty, and an assignment whose seat is not in the shown layout
    // yields undefined; both end as 未安排 below.
    const seatOf = new Map(result?.assignments.map(({ studentId, seatId }) => [studentId, seats.get(seatId)]));
    const heightOf = new Map(
      profileSnapshot?.students.map(({ studentId, features }) => [studentId, features.heightCm]),
    );
    // Starts from the students, not from the assignments, so somebody without a seat still gets a
    // row and counts in the total. With 40 students of whom 38 are seated there are 40 rows, two
    // of them 未安排.
    return students.map(({ id, displayName, gender }) => ({
      id,
      fullName: displayName,
      gender: gender ? GENDERS[gender] : '—',
      height: heightOf.get(id) ?? '—',
      seat: seatOf.get(id) ?? '未安排',
    }));
  }, [students, profileSnapshot, layout, result]);
  const found = useMemo(
    () =>
      sortStudents(
        rows.filter((row) => matchesStudentQuery(row, search)),
        'NAME',
        order,
      ),
    [rows, search, order],
  );
  // The index is offered for ascending order only. In descending order the builder gets an empty
  // list, so there is no student to make a letter or a row anchor from.
  const letters = useMemo(
    () =>
      buildAlphabetSections(
        order === 'ASC' ? found : [],
        ({ fullName }) => fullName,
        ({ id }) => id,
        'seating-student-table',
      ),
    [found, order],
  );

  return (
    <>
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2 px-5 py-3 max-md:px-4 print:hidden">
        <SearchBox
          value={search}
          onChange={(tableSearch) => show({ tableSearch })}
          placeholder="搜索姓名或首字母"
          className="w-60 max-md:w-full"
        />
        <span className="text-ink-3 text-note">
          显示 {found.length} / {rows.length} 人
        </span>
      </div>
      <div className="flex">
        <Table className="min-w-0 flex-1">
          <thead>
            <tr>
              <StudentSortHead
                table={{
                  sort: { key: 'NAME', order },
                  // The same key stands for the present and the chosen column because names are
                  // the only thing this table sorts by.
                  sortBy: () => show({ tableOrder: nextSortOrder('NAME', 'NAME', order) }),
                }}
                column="NAME"
                label="学生"
              />
              <th>性别</th>
              <th data-number>身高（cm）</th>
              <th>座位</th>
            </tr>
          </thead>
          <tbody>
            {found.map(({ id, fullName, gender, height, seat }) => (
              <tr key={id} id={letters.anchorByRowId.get(id)}>
                <th>
                  <span className="kit-name">{fullName}</span>
                </th>
                <td>{gender}</td>
                <td data-number>{height}</td>
                <td>{seat}</td>
              </tr>
            ))}
            {found.length === 0 && (
              <tr>
                <td colSpan={4} className="text-center text-ink-3">
                  没有符合搜索条件的学生。
                </td>
              </tr>
            )}
          </tbody>
        </Table>
        <AlphabetIndexNav sections={letters.sections} />
      </div>
    </>
  );
}
