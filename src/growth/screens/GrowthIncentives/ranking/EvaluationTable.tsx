/*
 * Shows the class as a table that can be searched and sorted, with an evaluate button on each line
 * and checkboxes in selecting mode. Three sources are brought together: the page gives data and
 * permissions, the evaluation holds mode and selection, and the table state holds search text,
 * visible rows and letter anchors. The component keeps nothing itself; its controls call back into
 * those objects.
 */
import { Button } from '#core/kit/Button.tsx';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { SearchBox } from '#core/kit/SearchBox.tsx';
import { Table } from '#core/kit/Table.tsx';
import { AlphabetIndexNav } from '#roster/parts/AlphabetIndexNav.tsx';
import { NameInTable } from '#roster/parts/NameInTable.tsx';
import { StudentSortHead } from '#roster/parts/StudentSortHead.tsx';
import type { useStudentTable } from '#roster/parts/use-student-table.ts';
import type { GrowthBalance } from '../../../contract/growth-ledger.ts';
import type { Evaluation } from '../use-evaluation.ts';
import type { GrowthPage } from '../use-growth-page.ts';
import { pressName } from './EvaluatedStudent.tsx';

/** One student a line, to search and sort. */
export function EvaluationTable({
  page,
  evaluation,
  table,
}: {
  page: GrowthPage;
  evaluation: Evaluation;
  /**
   * Typed from the hook's own result, so a change there is noticed here by the compiler. The state
   * belongs to the caller, and the rows in shown are already the ones to draw.
   */
  table: ReturnType<typeof useStudentTable<GrowthBalance>>;
}) {
  const { balances, isLoading, problem, canManagePoints } = page;
  // The checkboxes go through press, while the button on a line calls evaluateOne with that
  // student in either mode, without regard to the selection.
  const { isSelecting, selectedIds, isAllSelected, toggleAll, press } = evaluation;
  const { shown, letters } = table;
  // Locks the controls without hiding the rows: balances that are still there while the page has a
  // problem stay readable.
  const isUsable = !isLoading && !problem;
  // The width of the line that stands in for an empty table: name, number, 星粒 and action make 4,
  // and the checkbox column makes 5. It must be changed together with the head and the rows.
  const columns = isSelecting ? 5 : 4;

  // The line for an empty table appears only when the page is usable, so loading or a problem is
  // not mistaken for an empty class. Its words depend on balances, not on shown: 0 of 30 means
  // that the search found nothing, 0 of 0 that the class has no students.
  return (
    <>
      {!isLoading && balances.length > 0 && (
        <div className="flex flex-wrap items-center gap-x-4 gap-y-2 px-5 pb-3 max-md:px-4">
          <SearchBox
            value={table.search}
            onChange={table.setSearch}
            placeholder="搜索姓名、学号或首字母"
            className="w-60 max-md:w-full"
          />
          <span className="text-ink-3 text-note">
            显示 {shown.length} / {balances.length} 人
          </span>
        </div>
      )}
      <div className="flex">
        <Table className="min-w-0 flex-1">
          <thead>
            <tr>
              {isSelecting && <th className="w-14">{isAllSelected ? '全不选' : '全选'}</th>}
              <StudentSortHead table={table} column="NAME" label="学生" />
              <StudentSortHead table={table} column="STUDENT_NO" label="学号" className="max-md:hidden" />
              <th data-number>星粒</th>
              <th data-number className="print:hidden">
                操作
              </th>
            </tr>
          </thead>
          <tbody>
            {isSelecting && (
              <tr>
                <td>
                  <Checkbox
                    aria-label="选择全班"
                    checked={isAllSelected}
                    disabled={!isUsable}
                    onChange={toggleAll}
                    className="align-middle"
                  />
                </td>
                <th>全班学生</th>
                <td className="max-md:hidden">—</td>
                <td data-number>—</td>
                <td data-number>—</td>
              </tr>
            )}
            {shown.map(({ studentId, studentNo, fullName, beanBalance }) => {
              // Ids count as selected only in selecting mode, so a selection that is still held
              // outside it does not colour the rows.
              const isSelected = isSelecting && selectedIds.has(studentId);
              // The row's id is the target for the letter index; a row without an entry in the map
              // gets undefined, and React then leaves the attribute out. The same holds for
              // aria-selected, which is present only on chosen rows.
              return (
                <tr key={studentId} id={letters.anchorByRowId.get(studentId)} aria-selected={isSelected || undefined}>
                  {isSelecting && (
                    <td>
                      <Checkbox
                        aria-label={pressName(fullName, true, isSelected)}
                        checked={isSelected}
                        disabled={!isUsable}
                        onChange={() => press(studentId)}
                        className="align-middle"
                      />
                    </td>
                  )}
                  <th>
                    <NameInTable student={{ fullName, studentNo }} />
                  </th>
                  <td className="max-md:hidden">{studentNo || '—'}</td>
                  <td data-number>{beanBalance}</td>
                  <td data-number>
                    <Button
                      variant="ghost"
                      size="sm"
                      aria-label={`点评 ${fullName}`}
                      disabled={!isUsable || !canManagePoints}
                      onClick={() => evaluation.evaluateOne(studentId)}
                    >
                      点评
                    </Button>
                  </td>
                </tr>
              );
            })}
            {isUsable && shown.length === 0 && (
              <tr>
                <td colSpan={columns} className="text-center text-ink-3">
                  {balances.length === 0 ? '当前班级暂无可评价学生。' : '没有符合搜索条件的学生。'}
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
