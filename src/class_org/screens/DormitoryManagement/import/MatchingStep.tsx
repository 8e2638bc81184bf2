/*
 * Shows the loaded table with its column mapping, the doubtful room texts, and how each row was
 * matched. Changes go back through `list`: mapping a field or choosing a student alters the hook's
 * state, and the rows come back matched anew. The filter narrows only what the table shows and has
 * no influence on what is committed. Committing itself is done from the dialog's footer.
 */
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { Button } from '#core/kit/Button.tsx';
import { Chip } from '#core/kit/Chip.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import type { RosterStudent } from '#roster/contract.ts';
import { findDoubtfulTexts } from '#roster/model/import/doubtful-texts.ts';
import { describeTableKind } from '#roster/model/import/table-kind.ts';
import { Doubt } from '#roster/parts/student-import/Doubt.tsx';
import type { DormitoryFieldMapping } from '../../../model/dormitory/import-rows.ts';
import { PrecheckTable } from './PrecheckTable.tsx';
import type { DormitoryImport, RowFilter } from './use-dormitory-import.ts';

/**
 * Apart from ALL, each value is an action that a matched row can carry, so `rowsOf` can compare
 * the two directly.
 */
const FILTERS: { value: RowFilter; label: string }[] = [
  { value: 'ALL', label: '全部' },
  { value: 'UPDATE', label: '待更新' },
  { value: 'UNCHANGED', label: '无需更新' },
  { value: 'INVALID', label: '需处理' },
];

/**
 * `isRequired` only marks the field and words its empty option. What holds back the commit is the
 * footer's own check of `fullName` and `dormitory`, so the two have to be changed together.
 */
const FIELDS: { name: keyof DormitoryFieldMapping; label: string; isRequired: boolean }[] = [
  { name: 'studentNo', label: '学号', isRequired: false },
  { name: 'fullName', label: '姓名', isRequired: true },
  { name: 'building', label: '楼栋', isRequired: false },
  { name: 'dormitory', label: '宿舍号', isRequired: true },
];

/**
 * `students` is passed on to the table as the choices for a row; the matching itself has already
 * happened in the hook.
 */
export function MatchingStep({ students, list }: { students: readonly RosterStudent[]; list: DormitoryImport }) {
  const { source, matched, filter, isBusy } = list;
  // Until a source has been read there are no headers or mapping to show.
  if (!source) return null;
  // `ai` is null for pasted text, which is read without the service, and then nothing is said
  // about recognition.
  const { headers, records, fileName, mapping, ai } = source;
  // Serves both the chip counts and the table, so a chip's number and the rows behind it cannot
  // disagree.
  const rowsOf = (shown: RowFilter) => matched.filter(({ action }) => shown === 'ALL' || action === shown);
  // Needed only for the text of an empty table, to name the filter that left nothing over.
  const filterLabel = FILTERS.find(({ value }) => value === filter)?.label;
  return (
    <>
      <header className="flex flex-wrap items-center gap-x-3">
        <h3 className="font-semibold text-ink text-lead">智能匹配与预检</h3>
        <span className="text-ink-3 text-note">
          {fileName || '当前数据'} · {records.length} 行
        </span>
        <Button variant="ghost" size="sm" disabled={isBusy} onClick={list.chooseSource} className="ml-auto">
          重新选择
        </Button>
      </header>
      <div className="-mt-2 text-small">
        <p role="status">{describeTableKind(headers, 'dormitory')}</p>
        {ai && (
          <p>
            {ai.fallbackRequired
              ? 'AI 字段匹配暂不可用，已保留原始表格供人工映射。'
              : '已识别表头和字段语义；学号、姓名与宿舍号仍使用文件原值。'}
          </p>
        )}
        <p>优先按学号匹配；未匹配到学号时按唯一姓名匹配。同名或姓名与学号不一致时，请在下方手动确认。</p>
      </div>
      <div className="grid grid-cols-4 gap-3 max-md:grid-cols-1">
        {FIELDS.map(({ name, label, isRequired }) => (
          <Field key={name} label={label} required={isRequired}>
            <Select
              disabled={isBusy}
              value={mapping[name]}
              onChange={(event) => list.mapField(name, event.target.value)}
            >
              <option value="">{isRequired ? '请选择字段' : '不映射'}</option>
              {headers.map((header) => (
                <option key={header} value={header}>
                  {header}
                </option>
              ))}
            </Select>
          </Field>
        ))}
      </div>
      <Doubt {...findDoubtfulTexts(records, { dormitory: mapping.dormitory }).get('dormitory')} />
      <div>
        <p className="mb-1.5 text-ink-3 text-note">导入状态 · 点击筛选下方记录</p>
        {/* biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form */}
        <div role="group" aria-label="按导入状态筛选" className="flex flex-wrap gap-2">
          {FILTERS.map(({ value, label }) => {
            // Each count is taken from the full list and not from the rows now shown. With 6 rows
            // to update, 3 unchanged and 1 invalid, the chips read 10, 6, 3 and 1, whichever of
            // them is pressed.
            const count = rowsOf(value).length;
            return (
              <Chip
                key={value}
                pressed={value === filter}
                aria-label={`${label} ${count} 条`}
                onClick={() => list.setFilter(value)}
              >
                {label} {count}
              </Chip>
            );
          })}
        </div>
      </div>
      <PrecheckTable
        rows={rowsOf(filter)}
        students={students}
        disabled={isBusy}
        onChoose={list.chooseStudent}
        emptyText={filter === 'ALL' ? '暂无可预检数据' : `暂无“${filterLabel}”记录`}
      />
      <p className="-mt-2 text-ink-3 text-note">
        超出容量时，会在导入成功后按实际入住人数自动扩容；几人间可自定义，不设固定人数上限。
      </p>
      {isGuestPreview() && <p className="text-small text-warn">本地演示数据为只读，当前只能预览，不能提交。</p>}
    </>
  );
}
