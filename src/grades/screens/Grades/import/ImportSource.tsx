/*
 * Takes in the sheet of scores, as a file or as pasted cells, and lets the teacher correct which
 * column holds what. ImportSource branches on `choices.source`; both branches hand the raw input
 * to `wizard` and get back a parsed `sheet` or `table`, so the column fields appear only once
 * there is one. A file gets a choice of worksheet and a ColumnField for each field, while pasted
 * text gets at most the one for the score.
 */
import { FileSpreadsheet } from 'lucide-react';
import { useMemo } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Spinner } from '#core/kit/Spinner.tsx';
import { Textarea } from '#core/kit/TextInput.tsx';
import { describeTableKind } from '#roster/model/import/table-kind.ts';
import type { TabularSheet } from '#roster/model/import/tabular-sheet.ts';
import { DropZone } from '#roster/parts/student-import/DropZone.tsx';
import { FilePicker } from '#roster/parts/student-import/FilePicker.tsx';
import { SCORE_IMPORT_FIELD_LABELS, type ScoreImportField } from '../../../model/score-import-terms.ts';
import { SCORE_IMPORT_FIELDS } from '../../../model/score-sheet/score-columns.ts';
import type { ImportChoices } from './import-choices.ts';
import type { ScoreImport } from './use-score-import.ts';

const SOURCES: { value: ImportChoices['source']; label: string }[] = [
  { value: 'file', label: '文件导入' },
  { value: 'paste', label: '粘贴表格' },
];
/**
 * Extensions and MIME types are both listed, as systems differ in the type they report for a CSV
 * file.
 */
const ACCEPTED =
  '.csv,.xls,.xlsx,text/csv,application/vnd.ms-excel,application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';
/**
 * Cells are parted by tabs, as they are when copied from a spreadsheet. The second row of `single`
 * has two tabs in a row: the score stays empty and the mark for absence still lands in its own
 * column.
 */
const EXAMPLES = {
  multi: '学号\t姓名\t班级\t语文\t数学\t英语\n20260701\t林小满\t2026级 7班\t108\t115\t112',
  single: '学号\t姓名\t班级\t分数\t缺考\n20260701\t林小满\t2026级 7班\t92\t\n20260702\t周一诺\t2026级 7班\t\t是',
};

/** The sheet: a file, or cells pasted out of a spreadsheet. */
export function ImportSource({ wizard }: { wizard: ScoreImport }) {
  // For pasted text readChoices detects the columns from the headers and ignores `mapping`, so a
  // field for any but the score would have no effect. With several subjects that one is dropped as
  // well, because each subject has its own column in the settings.
  const { choices, sheet } = wizard;
  return (
    <section className="flex flex-col gap-3">
      <Segmented
        ariaLabel="成绩来源"
        options={SOURCES}
        value={choices.source}
        onChange={(source) => wizard.changeTable({ source })}
        className="self-start"
      />
      {choices.source === 'paste' ? (
        <>
          <PastedText wizard={wizard} />
          {wizard.table && !wizard.isMulti ? (
            <ColumnField wizard={wizard} field="score" headers={wizard.table.headers} className="max-w-60" />
          ) : null}
        </>
      ) : (
        <>
          <ScoreFile wizard={wizard} />
          {sheet ? <Columns wizard={wizard} sheet={sheet} /> : null}
        </>
      )}
    </section>
  );
}

/** A field that holds thousands of lines makes the page stand still for seconds. */
const LONGEST_IN_FIELD = 100_000;

function PastedText({ wizard }: { wizard: ScoreImport }) {
  // The full text stays in `choices` however long it is; only the way it is shown changes with its
  // length.
  const { pastedText } = wizard.choices;
  // Text of exactly 100,000 characters still gets the field. For longer text the lines are counted
  // after `trimEnd`, since copied cells often end in a line break: a header and two rows count as
  // 3, not 4.
  if (pastedText.length > LONGEST_IN_FIELD) {
    return (
      <div className="flex min-h-18 items-center justify-between gap-3 rounded-sheet border border-line-strong border-dashed px-4 py-3">
        <p className="text-ink">已粘贴 {pastedText.trimEnd().split('\n').length} 行（含表头）</p>
        <Button variant="secondary" size="sm" onClick={() => wizard.changeText('')}>
          重新粘贴
        </Button>
      </div>
    );
  }
  return (
    <Field label="粘贴成绩内容（支持从 Excel 直接复制）">
      <Textarea
        value={pastedText}
        onChange={(event) => wizard.changeText(event.target.value)}
        onPaste={(event) => {
          const text = event.clipboardData.getData('text');
          // A short paste is left to the browser, which inserts it at the cursor and reports it
          // through `onChange`.
          if (text.length <= LONGEST_IN_FIELD) return;
          // Without this the browser would put the long text into the field before the summary
          // replaces it, which is the slow step to be avoided.
          event.preventDefault();
          // Replaces whatever was in the field, not just the selection: a paste of this length is
          // taken as a whole sheet.
          wizard.changeText(text);
        }}
        placeholder={EXAMPLES[wizard.isMulti ? 'multi' : 'single']}
        rows={6}
        wrap="off"
        className="min-h-32 font-mono"
      />
    </Field>
  );
}

function ScoreFile({ wizard }: { wizard: ScoreImport }) {
  // A disabled fieldset around this stops the button but not a drop, which is no form control, so
  // the DropZone has to be told by itself.
  const { choices, isReadingFile, isBusy, isSent } = wizard;
  return (
    <DropZone disabled={isBusy || isSent} onFile={wizard.readFile}>
      <FilePicker accept={ACCEPTED} onFile={wizard.readFile}>
        {(open) => (
          <button
            type="button"
            disabled={isReadingFile}
            onClick={open}
            className="flex min-h-18 w-full items-center justify-center gap-3 rounded-sheet px-4 py-3 text-left"
          >
            {isReadingFile ? (
              <Spinner className="size-6 text-primary" />
            ) : (
              <FileSpreadsheet className="size-6 text-primary" />
            )}
            <span className="min-w-0">
              <span className="block truncate font-semibold text-ink">
                {choices.workbook?.fileName ?? '选择成绩文件'}
              </span>
              <span className="block text-note">
                {isReadingFile ? '正在解析文件…' : '支持 CSV、XLSX、XLS，单文件不超过 8 MB'}
              </span>
            </span>
          </button>
        )}
      </FilePicker>
    </DropZone>
  );
}

function Columns({ wizard, sheet }: { wizard: ScoreImport; sheet: TabularSheet }) {
  const { choices, columns, isMulti, imported } = wizard;
  // With several subjects there is no single score column; theirs are chosen in the settings.
  const fields = SCORE_IMPORT_FIELDS.filter((field) => !isMulti || field !== 'score');
  // Counts the fields that have a column, plus the subjects to import: number, name and class with
  // three subjects make 6.
  const found = fields.filter((field) => columns[field]).length + (isMulti ? imported.length : 0);
  return (
    <>
      <p role="status" className="text-note">
        {describeTableKind(sheet.headers, 'grades')}已自动识别 {found} 个字段。
      </p>
      <div className="grid grid-cols-3 gap-3 max-md:grid-cols-2">
        <Field label="工作表">
          <Select value={sheet.name} onChange={(event) => wizard.changeTable({ sheetName: event.target.value })}>
            {choices.workbook?.sheets.map(({ name, records }) => (
              <option key={name} value={name}>
                {name}（{records.length} 行）
              </option>
            ))}
          </Select>
        </Field>
        {fields.map((field) => (
          <ColumnField key={field} wizard={wizard} field={field} headers={sheet.headers} />
        ))}
      </div>
    </>
  );
}

/** Which column holds a field. */
function ColumnField({
  wizard: { columns, choices, change },
  field,
  headers,
  className,
}: {
  /**
   * `change` is taken off the wizard and called on its own, so it must not depend on `this`.
   */
  wizard: ScoreImport;
  field: ScoreImportField;
  /**
   * The options are kept for as long as this is the same array; one built anew on each render
   * would have them drawn again each time.
   */
  headers: readonly string[];
  className?: string;
}) {
  // Drawn once: the school office has dozens of columns.
  const options = useMemo(
    () =>
      headers.map((header) => (
        <option key={header} value={header}>
          {header}
        </option>
      )),
    [headers],
  );
  // The score is kept apart from `mapping`, in `scoreColumn`, which readChoices puts before the
  // column it has found. Choosing the empty option is a choice too: no column is left, and the
  // import waits for one.
  const choose = (column: string) =>
    change(field === 'score' ? { scoreColumn: column } : { mapping: { ...choices.mapping, [field]: column } });
  return (
    <Field label={SCORE_IMPORT_FIELD_LABELS[field]} className={className}>
      <Select
        value={columns[field]}
        aria-invalid={field === 'score' && !columns.score}
        onChange={(event) => choose(event.target.value)}
      >
        <option value="">{field === 'score' ? '请选择' : '不导入'}</option>
        {options}
      </Select>
    </Field>
  );
}
