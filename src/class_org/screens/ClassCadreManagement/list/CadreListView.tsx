/*
 * Shows the officers of a class as a table that is edited in place. The rows and counts come from
 * the given document, but the text in the editable cells is read from the workspace's chart, where
 * an unsaved draft goes before the stored value, so a cell shows what is being typed at once.
 * Typing goes to the desk, which reports its progress through the autosave state in the head.
 * Appointments are not made here: their button selects the position and opens a dialog.
 */
import type { ComponentProps } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { DateInput } from '#core/kit/DateInput.tsx';
import { isComposing } from '#core/kit/is-composing.ts';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { Table } from '#core/kit/Table.tsx';
import type { CadreField } from '../../../model/cadre/cadre-fields.ts';
import type { CadreListDocument, CadreListRow } from '../../../model/cadre/cadre-list.ts';
import { EditError } from '../EditError.tsx';
import { AUTOSAVE_TEXTS, useCadreField, useCadreText } from '../use-cadre-field.ts';
import { useCadreWorkspace } from '../workspace.ts';

/**
 * The spread comes first so that the idle text below replaces the general one; the other states
 * keep the shared wording.
 */
const STATUS_TEXTS = {
  ...AUTOSAVE_TEXTS,
  idle: '可直接编辑单元格，停顿 500 毫秒后自动保存；点击人员按钮调整任命。',
};

/** The rows of one department; it is named once beside them. */
interface Department {
  /**
   * Runs from the outermost department inwards; the id of the last segment tells which department
   * the rows belong to.
   */
  path: CadreListRow['departmentSegments'];
  /**
   * Their number becomes the rowSpan of the department cell, which only the first of them draws.
   */
  rows: CadreListRow[];
}

/**
 * Gathers neighbouring rows of the same department. Rows in the order A, A, B give two groups, of
 * 2 and 1 rows; the order A, B, A would give three, with A named twice, so the document has to
 * list a department's rows together. No rows give no groups.
 */
function departmentsOf(rows: CadreListRow[]): Department[] {
  const departments: Department[] = [];
  for (const row of rows) {
    const last = departments.at(-1);
    // Only the latest group is compared. For the first row there is none, its id reads as
    // undefined, and a row that has a department opens a group of its own.
    if (last?.path.at(-1)?.id === row.departmentSegments.at(-1)?.id) last?.rows.push(row);
    else departments.push({ path: row.departmentSegments, rows: [row] });
  }
  return departments;
}

/** The officers as a document that is written in place. */
export function CadreListView({ document }: { document: CadreListDocument }) {
  const { currentClass, chart } = useCadreWorkspace();
  const { initialNode, rows } = document;
  // As const keeps each entry a tuple of label, count and unit. The unit brings its own leading
  // space and is empty for the plain counts.
  const figures = [
    ['部门', document.departmentCount, ''],
    ['岗位', document.roleCount, ''],
    ['任命', document.assignedCount, ' 人次'],
  ] as const;
  // The five column widths add up to 100% (18 + 12 + 23 + 26 + 21). Each table row must fill five
  // columns: one by the department cell, drawn or spanned from above, and four by PositionCells or
  // EmptyCells.
  return (
    <div className="border-line border-t">
      <div className="flex flex-wrap items-start justify-between gap-x-6 gap-y-2 px-5 py-4 max-md:px-4">
        <div className="min-w-60 max-w-120 flex-1">
          <p className="text-ink-3 text-note">班级组织架构 · 岗位职责与人员名单</p>
          <h3 className="font-semibold text-dialog text-ink">{currentClass.name}班干部架构清单</h3>
          {initialNode ? (
            <div className="mt-2">
              <p className="text-ink-3 text-note">架构根节点</p>
              <CellText field={{ nodeId: initialNode.id, part: 'rename' }} aria-label="班级根节点名称" isName />
              <CellText
                field={{ nodeId: initialNode.id, part: 'annotation' }}
                aria-label="班级根节点说明"
                placeholder="添加班级根节点说明"
              />
            </div>
          ) : null}
        </div>
        <div className="md:text-right">
          <dl className="flex gap-6 text-center">
            {figures.map(([label, count, unit]) => (
              <div key={label} className="flex flex-col-reverse">
                <dt className="text-ink-3 text-note">{label}</dt>
                <dd className="font-semibold text-figure text-ink">
                  {count}
                  <span className="font-normal text-ink-3 text-small">{unit}</span>
                </dd>
              </div>
            ))}
          </dl>
          <p className="mt-1 text-ink-3 text-note">打印日期 {new Date().toLocaleDateString('zh-CN')}</p>
        </div>
        <div className="w-full">
          <p role="status" className="text-ink-3 text-note">
            {STATUS_TEXTS[chart.autosave]}
          </p>
          <EditError />
        </div>
      </div>
      {rows.length === 0 ? (
        <div className="px-5 pb-5 max-md:px-4">
          <StatusPanel compact title="当前架构暂无部门或岗位" />
        </div>
      ) : (
        <Table
          scroll
          data-spans-rows
          className="min-w-178 table-fixed max-md:min-w-200 [&_td]:py-2 [&_td]:align-top [&_td:first-child:not([rowspan])]:pl-3 [&_td[rowspan]]:bg-sheet"
        >
          <colgroup>
            {['18%', '12%', '23%', '26%', '21%'].map((width, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the columns stand fast
              <col key={index} style={{ width }} />
            ))}
          </colgroup>
          <thead>
            <tr>
              {['部门层级与说明', '岗位', '岗位职责', '任命人员', '任期'].map((head) => (
                <th key={head}>{head}</th>
              ))}
            </tr>
          </thead>
          <tbody>
            {departmentsOf(rows).flatMap(({ path, rows: own }) =>
              own.map((row, index) => (
                <tr key={`${path.at(-1)?.id} ${row.role}`}>
                  {index === 0 ? (
                    <td rowSpan={own.length} className="border-line border-r">
                      <DepartmentPath path={path} />
                    </td>
                  ) : null}
                  {row.role === null ? <EmptyCells /> : <PositionCells row={row} role={row.role} />}
                </tr>
              )),
            )}
          </tbody>
        </Table>
      )}
      <p className="border-line border-t px-5 py-3 text-ink-3 text-note max-md:px-4">
        本清单由当前班级组织架构生成；打印前请核对人员任命与岗位职责。
      </p>
    </div>
  );
}

/**
 * Each level of the path can be edited, not just the last. A parent with two departments under it
 * therefore appears in both of their cells, and both read the same field of the chart.
 */
function DepartmentPath({ path }: { path: CadreListRow['departmentSegments'] }) {
  // The first level stands flush; each further one gets the dashed line. In a path of three the
  // second and third are indented equally, as the blocks are siblings and not nested.
  return path.map(({ id, label }, index) => (
    <div key={id} className={classNames(index > 0 && 'mt-1 border-line-strong border-l border-dashed pl-2')}>
      <CellText field={{ nodeId: id, part: 'rename' }} aria-label={`部门名称 ${label}`} isName />
      <CellText
        field={{ nodeId: id, part: 'annotation' }}
        aria-label={`${label}说明`}
        placeholder={`添加${label}说明`}
      />
    </div>
  ));
}

/**
 * The role is passed beside the row because the caller has already ruled out null, which the type
 * of row.role still allows.
 */
function PositionCells({ row, role }: { row: CadreListRow; role: string }) {
  const { isBusy, open, selectRole } = useCadreWorkspace();
  // Decides the warning colour, the names or the vacancy text, whether a count is shown, and the
  // wording of the button.
  const isVacant = row.assignedCount === 0;
  return (
    <>
      <td className="font-semibold text-ink wrap-anywhere">{role}</td>
      <td>
        <CellText field={{ role, part: 'description' }} aria-label={`${role}岗位职责`} placeholder="填写岗位职责" />
      </td>
      <td>
        <p className={classNames('wrap-anywhere', isVacant ? 'text-warn' : 'text-ink')}>
          {isVacant ? '待任命' : row.studentNames.join('、')}
        </p>
        <div className="mt-1 flex items-center gap-2">
          {isVacant ? null : <span className="text-ink-3 text-note">共 {row.assignedCount} 人</span>}
          <Button
            variant="secondary"
            size="sm"
            disabled={isBusy}
            aria-label={`${isVacant ? '任命学生' : '编辑任命'}：${role}`}
            onClick={() => {
              // Selects the position as well as opening the dialog, so the page's selection agrees
              // with what is being appointed and stays there once the dialog is closed.
              selectRole(role);
              open('appointment', { role });
            }}
          >
            {isVacant ? '任命学生' : '编辑任命'}
          </Button>
        </div>
      </td>
      <td>
        <CellDay role={role} part="startDate" day={row.startDate} label={`${role}任期开始`} />
        <CellDay role={role} part="endDate" day={row.endDate} label={`${role}任期结束`} />
      </td>
    </>
  );
}

/**
 * Four cells, one for each column after the department, for a department whose row has no
 * position.
 */
const EmptyCells = () => (
  <>
    <td className="text-ink-3">无岗位</td>
    <td>—</td>
    <td>—</td>
    <td>—</td>
  </>
);

/** Looks like the document until one points at it. */
function CellText({
  field,
  isName = false,
  ...rest
}: ComponentProps<'textarea'> & { field: CadreField; isName?: boolean }) {
  // The order of the spreads below matters: the field's properties come after the caller's, so a
  // caller cannot replace its onBlur or disabled, and the key handler and classes come last of
  // all.
  const text = useCadreField(field, '部门名称不能为空');
  return (
    <textarea
      rows={1}
      {...rest}
      {...text}
      onKeyDown={(event) => {
        // Notes and duties keep Enter for line breaks. While an input method is composing, Enter
        // confirms its candidate and must not leave the field.
        if (!isName || event.key !== 'Enter' || isComposing(event)) return;
        event.preventDefault(); // a name is one line
        // Leaving the field runs its onBlur, which tells the desk that editing has ended.
        event.currentTarget.blur();
      }}
      className={classNames(
        '-mx-1.5 field-sizing-content block w-[calc(100%+12px)] rounded-stamp border border-transparent bg-transparent px-1.5 py-0.5 outline-none transition-colors pointer-coarse:text-lead supports-[field-sizing:content]:resize-none',
        'placeholder:text-ink-3 focus:border-primary focus:bg-sheet focus:ring-1 focus:ring-primary enabled:hover:border-field',
        isName ? 'font-semibold text-ink' : 'text-ink-2 text-small',
      )}
    />
  );
}

/** Empty until the term of the position has been written. */
function CellDay({
  role,
  part,
  day,
  label,
}: {
  role: string;
  part: 'startDate' | 'endDate';
  /**
   * The day from the document, empty when none is set. It only helps to decide whether a value is
   * shown; the value itself comes from useCadreText.
   */
  day: string;
  label: string;
}) {
  const { chart, isLocked } = useCadreWorkspace();
  const { text, type } = useCadreText({ role, part });
  // The key has to agree with what fieldKey makes for the same field, because drafts are looked up
  // under that one. With no day and no draft the input stays empty, whatever useCadreText answers;
  // with a draft of '2030-09-01' and still no day, the draft is shown. An emptied draft counts as
  // written too.
  const isWritten = day !== '' || Object.hasOwn(chart.typed, `role:${role}:${part}`);
  return (
    <DateInput
      small
      aria-label={label}
      placeholder={part === 'startDate' ? '任期开始' : '任期结束'}
      value={isWritten ? text : ''}
      disabled={isLocked}
      clearable
      onChange={type}
      className="not-first:mt-1"
    />
  );
}
