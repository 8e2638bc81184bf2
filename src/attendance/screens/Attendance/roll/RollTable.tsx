/*
 * Shows the roll as a list with search, status filter, sorting and an index of letters. Search,
 * filter and order live in `list`, which the caller gets from useShownRows, so they are not lost
 * when this component is taken down. The width of the screen decides between a table with sortable
 * heads and a plain list with sort buttons, and also where `children` go. Edits are not handled
 * here: the remaining props go to the rows as they are.
 */
import type { ReactNode } from 'react';
import { SearchBox } from '#core/kit/SearchBox.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Table } from '#core/kit/Table.tsx';
import { usePhone } from '#core/kit/use-phone.ts';
import { AlphabetIndexNav } from '#roster/parts/AlphabetIndexNav.tsx';
import { StudentSortButton, StudentSortHead } from '#roster/parts/StudentSortHead.tsx';
import { attendanceStatuses } from '../../../model/attendance-status.ts';
import { PhoneRow, type RollRowProps, TableRow } from './RollRows.tsx';
import type { ShownRows, StatusFilter } from './use-shown-rows.ts';

/**
 * `row` and `anchorId` are left out because they differ for each student and are filled in below.
 */
type RollTableProps = Omit<RollRowProps, 'row' | 'anchorId'> & {
  list: ShownRows;
  /** What there is to say of the roll, or to do with all of it. */
  children: ReactNode;
};

const FILTER_LABELS: Record<StatusFilter, string> = {
  ALL: '全部状态',
  UNKNOWN: '未记录',
  PRESENT: '正常',
  LATE: '迟到',
  LEAVE: '请假',
  ABSENT: '缺勤',
  VOID: '已作废',
};

/** One student a line, to search and sort. */
export function RollTable({ list, children, ...row }: RollTableProps) {
  const { shown, letters } = list;
  const isPhone = usePhone();
  // These are two component types, so crossing the phone width builds the rows anew. A phone row
  // that was opened by hand is then closed again, while one with a note reopens itself.
  const Row = isPhone ? PhoneRow : TableRow;
  // The key is the student and not the position, so an open phone row stays with its student when
  // the order changes. A student without an entry in `anchorByRowId` gets undefined, and the row
  // then has no id.
  const rows = shown.map((student) => (
    <Row key={student.studentId} row={student} anchorId={letters.anchorByRowId.get(student.studentId)} {...row} />
  ));
  // The search box and filter stay when nothing matches, or there would be no way back to the full
  // list. The count sets the rows shown against the whole roll: 3 late students out of 40 read 3 /
  // 40.
  return (
    <>
      {!isPhone && <div className="px-5 pb-3 text-small">{children}</div>}
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2 px-5 pb-3 text-small max-md:px-4 max-md:pt-2 max-md:pb-1">
        <div className="flex gap-2 max-md:w-full">
          <SearchBox
            value={list.search}
            onChange={list.setSearch}
            placeholder="搜索姓名、学号或首字母"
            className="w-60 max-md:min-w-0 max-md:flex-1"
          />
          <Select
            aria-label="按考勤状态筛选"
            value={list.filter}
            onChange={(event) => list.setFilter(event.target.value as StatusFilter)}
            className="w-28 shrink-0"
          >
            {(['ALL', ...attendanceStatuses] as const).map((value) => (
              <option key={value} value={value}>
                {FILTER_LABELS[value]}
              </option>
            ))}
          </Select>
        </div>
        <span className="text-ink-3 text-note">
          显示 {shown.length} / {list.total} 人
        </span>
        {isPhone && (
          <>
            <StudentSortButton table={list} column="NAME" label="学生" className="h-control" />
            <StudentSortButton table={list} column="STUDENT_NO" label="学号" className="h-control" />
            <div className="ml-auto">{children}</div>
          </>
        )}
      </div>
      {shown.length === 0 ? (
        <p className="border-line border-t px-5 py-8 text-center text-ink-3 max-md:px-4">没有符合筛选条件的学生。</p>
      ) : (
        <div className="flex">
          {isPhone ? (
            <ul className="min-w-0 flex-1">{rows}</ul>
          ) : (
            <Table className="min-w-0 flex-1">
              <thead>
                <tr>
                  <StudentSortHead table={list} column="NAME" label="学生" />
                  <StudentSortHead table={list} column="STUDENT_NO" label="学号" />
                  <th>状态</th>
                  <th>备注</th>
                  <th data-number>版本</th>
                  <th data-number className="print:hidden">
                    操作
                  </th>
                </tr>
              </thead>
              <tbody>{rows}</tbody>
            </Table>
          )}
          <AlphabetIndexNav sections={letters.sections} />
        </div>
      )}
    </>
  );
}
