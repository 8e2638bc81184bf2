/*
 * Draws the settings of a score import: a new or an existing exam, the data of that exam, the
 * column and full score of each subject, and how students are found. The components keep no state;
 * each control shows a value from `wizard` and reports a change through one of its functions, so
 * the next render shows what `wizard` made of it. ImportSettings picks ExistingExam or NewExam by
 * `choices.target`, NewExam adds Subjects when several subjects are imported, and Matching stands
 * below either.
 */
import { useId } from 'react';
import { Radio } from '#core/kit/Checkbox.tsx';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Tag } from '#core/kit/StatusBadge.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { messageOf } from '#core/request/errors.ts';
import { typedNumber } from '../../../model/typed-number.ts';
import { AcademicTermFields } from '../AcademicTermFields.tsx';
import type { ImportChoices, ImportMode, ScoreImportForm } from './import-choices.ts';
import type { ScoreImport } from './use-score-import.ts';

/**
 * Typed by the `target` of ImportChoices, so a value that the choices don't know fails to compile
 * and the picked one can be handed on without a cast.
 */
const TARGETS: { value: ImportChoices['target']; label: string }[] = [
  { value: 'new', label: '创建新考试' },
  { value: 'existing', label: '导入已有考试' },
];

/** Which exam the scores belong to, and how their students are found. */
export function ImportSettings({ wizard }: { wizard: ScoreImport }) {
  // The select shows `wizard.importMode`, since readChoices lets `sheetMode` win over
  // `choices.importMode`. A change therefore has to set `sheetMode` to null as well: if the sheet
  // has made it 'single', picking 'multi' alone would leave the import single.
  const { choices } = wizard;
  return (
    <>
      <div className="flex flex-wrap items-end gap-3 border-line border-t pt-4">
        <Field label="导入方式" className="min-w-48 flex-1">
          <Select
            value={wizard.importMode}
            onChange={(event) => wizard.changeTarget({ importMode: event.target.value as ImportMode, sheetMode: null })}
          >
            <option value="multi">多学科分别建立考试</option>
            <option value="single">单学科导入</option>
          </Select>
        </Field>
        <Segmented
          ariaLabel="导入到"
          options={TARGETS}
          value={choices.target}
          onChange={(target) => wizard.changeTarget({ target })}
          className="max-md:w-full"
        />
      </div>
      {choices.target === 'existing' ? <ExistingExam wizard={wizard} /> : <NewExam wizard={wizard} />}
      <Matching wizard={wizard} />
    </>
  );
}

/**
 * No form is needed, as the chosen exam brings its own subject and full score. With this target
 * readChoices turns `isMulti` off whatever the import mode is, so one score column is imported. An
 * empty id matches no exam, and once the table and its column are in order the problem asks for
 * one.
 */
function ExistingExam({ wizard }: { wizard: ScoreImport }) {
  return (
    <Field label="选择考试">
      <Select
        value={wizard.choices.existingExamId}
        onChange={(event) => wizard.changeTarget({ existingExamId: event.target.value })}
      >
        <option value="">请选择考试</option>
        {wizard.exams.map(({ id, title, subjectName, fullScore }) => (
          <option key={id} value={id}>
            {title}（{subjectName} · 满分 {fullScore}）
          </option>
        ))}
      </Select>
    </Field>
  );
}

/** Rows above the full score would be left out, and the exam be made with the wrong one. */
const tooLow = (highest: number | undefined, fullScore: string) =>
  highest && highest > typedNumber(fullScore) ? `表中最高分为 ${highest} 分` : undefined;

/**
 * In a single import the full score is compared with the highest score of the one score column:
 * 120 in the sheet against a typed 100 gives the error, 100 against 100 does not. With several
 * subjects the field holds only their default, so the check is left to Subjects, which knows the
 * column of each.
 */
function NewExam({ wizard }: { wizard: ScoreImport }) {
  const { choices, isMulti, imported, highest } = wizard;
  const { form, source } = choices;
  // Binds a text field to one key of the form, and reports that key alone, so the other fields are
  // not marked as typed by it. The subject does not use it: it goes through `changeSubject`.
  const text = (field: keyof ScoreImportForm) => ({
    value: form[field],
    onChange: (event: { target: { value: string } }) => wizard.changeForm({ [field]: event.target.value }),
  });
  // The tags show only subjects that have a column to import. When there are none, the text tells
  // two cases apart: no subject was found in the sheet, or there are some but each is still
  // undecided or left out.
  return (
    <div className="grid grid-cols-6 gap-3">
      <Field
        label="考试名称"
        hint="文件导入会自动填写名称；预检前可以确认或修改。"
        className="col-span-4 max-md:col-span-6"
      >
        <TextInput
          {...text('title')}
          placeholder={source === 'file' ? '选择文件后自动使用文件名' : '例如：第一次月考'}
        />
      </Field>
      <Field
        label={isMulti ? '默认满分（可按学科调整）' : '满分'}
        error={isMulti ? undefined : tooLow(highest[wizard.columns.score], form.fullScore)}
        className="col-span-2 max-md:col-span-6"
      >
        <TextInput {...text('fullScore')} inputMode="decimal" />
      </Field>
      <Field label="考试日期" className="col-span-2 max-md:col-span-6">
        <DateInput value={form.occurredOn} onChange={(occurredOn) => wizard.changeForm({ occurredOn })} />
      </Field>
      <AcademicTermFields value={form} onChange={wizard.changeForm} className="col-span-2 max-md:col-span-3" />
      {isMulti ? (
        <div className="col-span-6 text-small">
          <p className="mb-1">导入学科</p>
          <p className="flex flex-wrap gap-1.5">
            {imported.map(({ subjectName, scoreColumn }) => (
              <Tag key={subjectName}>
                {subjectName} · {scoreColumn}
              </Tag>
            ))}
            {imported.length === 0 ? (
              <span className="text-ink-3 text-note">
                {wizard.subjects.length === 0 ? '上传或粘贴后自动识别各科成绩列' : '请选择各科的成绩列'}
              </span>
            ) : null}
          </p>
        </div>
      ) : (
        <Field label="学科" className="col-span-6">
          <TextInput
            value={form.subjectName}
            onChange={(event) => wizard.changeSubject(event.target.value)}
            placeholder="例如：物理"
          />
        </Field>
      )}
      {isMulti ? <Subjects wizard={wizard} /> : null}
      <p className="col-span-6 text-ink-3 text-note">
        {isMulti ? '班级模式会按识别出的每个学科分别建立考试并导入。' : '考试任务会在服务器预检前创建。'}
        {wizard.hasSameExam ? '已有同名、同日期的考试，成绩会导入其中，不会重复建立。' : ''}
      </p>
    </div>
  );
}

/**
 * Shown in the select for a `scoreColumn` of null, because the empty value already means that the
 * subject is not imported. Its option is disabled and drawn only while nothing is decided, so it
 * can't be picked and stored as a column.
 */
const UNDECIDED = '?';

/** The column and the full score of each subject in the sheet. */
function Subjects({ wizard }: { wizard: ScoreImport }) {
  // `highest` is looked up by column header, not by subject, so the warning about the full score
  // follows at once when another column is chosen.
  const { choices, subjects, highest, table } = wizard;
  const { name } = wizard.columns;
  // Both records are keyed by subject name. Each change copies the whole record and replaces one
  // key, so that what was chosen for the other subjects goes along.
  const { form, subjectColumns, subjectFullScores } = choices;
  return (
    <div className="col-span-6 grid gap-x-6 gap-y-3 empty:hidden md:grid-cols-2">
      {subjects.map(({ subjectName, columns, scoreColumn }) => {
        // A subject without an entry of its own follows the form: with a default of 100 and an
        // entry of 150 for 数学, 数学 shows 150 and 语文 100, and only 语文 moves when the default is
        // changed. A cleared field counts as an entry, since `??` passes over null and undefined
        // but not over an empty string.
        const fullScore = subjectFullScores[subjectName] ?? form.fullScore;
        // A sample to recognise the column by, such as 孙逸：90. It takes the first row that has both
        // a name and a score there, as a row with a gap would show nothing. With an undecided or
        // dropped subject there is no column to look in, and so no sample.
        const first = scoreColumn && table?.records.find((record) => record[name] && record[scoreColumn]);
        // `scoreColumn` has three states here: null is undecided and marks the select invalid, an
        // empty string leaves the subject out and disables its full score, and a header is
        // imported and checked against that score.
        return (
          <div key={subjectName} className="flex gap-2">
            <Field
              label={`${subjectName}成绩列`}
              // Columns of one name are told apart by what is in them.
              hint={first && columns.length > 1 ? `${first[name]}：${first[scoreColumn]}` : undefined}
              className="flex-1"
            >
              <Select
                value={scoreColumn ?? UNDECIDED}
                aria-invalid={scoreColumn === null}
                onChange={(event) =>
                  wizard.change({ subjectColumns: { ...subjectColumns, [subjectName]: event.target.value } })
                }
              >
                {scoreColumn === null ? (
                  <option value={UNDECIDED} disabled>
                    请选择
                  </option>
                ) : null}
                {columns.map((header) => (
                  <option key={header} value={header}>
                    {header}
                  </option>
                ))}
                <option value="">不导入</option>
              </Select>
            </Field>
            <Field
              label={`${subjectName}满分`}
              error={scoreColumn ? tooLow(highest[scoreColumn], fullScore) : undefined}
              className="w-28"
            >
              <TextInput
                type="number"
                min={0.01}
                step="any"
                disabled={scoreColumn === ''}
                value={fullScore}
                onChange={(event) =>
                  wizard.change({ subjectFullScores: { ...subjectFullScores, [subjectName]: event.target.value } })
                }
              />
            </Field>
          </div>
        );
      })}
    </div>
  );
}

/**
 * The mode also decides which columns the sheet needs: tableProblem asks for a student number in
 * `class` mode, and makes do without one in `student` mode.
 */
const MATCH_MODES: { value: ImportChoices['matchMode']; label: string; description: string }[] = [
  { value: 'class', label: '按表格班级', description: '支持 808、8、初二八班等常见简称' },
  { value: 'student', label: '按学号 / 姓名匹配名册', description: '不要求班级列，学号优先、姓名兜底' },
];

function Matching({ wizard }: { wizard: ScoreImport }) {
  // Radios exclude each other by their shared name. A generated one keeps this group apart from
  // others on the page.
  const name = useId();
  // `choices.matchMode` is null until the teacher picks a mode, so the radios show the derived
  // `matchMode` instead. Once picked, the mode wins over what the sheet suggests, and withTable
  // keeps it for the next sheet.
  const { choices, matchMode, classes } = wizard;
  return (
    <section className="border-line border-t pt-4">
      <h3 className="font-semibold text-ink">班级与学生匹配</h3>
      <p className="text-note">可以按表格班级归属，也可以直接按名册中的学号、姓名匹配后再确认写入。</p>
      <div role="radiogroup" aria-label="班级与学生匹配方式" className="mt-2 grid gap-x-4 gap-y-1 md:grid-cols-2">
        {MATCH_MODES.map(({ value, label, description }) => (
          <Radio
            key={value}
            name={name}
            checked={matchMode === value}
            onChange={() => wizard.change({ matchMode: value })}
            className="items-start"
          >
            <span>
              <span className="block text-ink">{label}</span>
              <span className="block text-ink-3 text-note">{description}</span>
            </span>
          </Radio>
        ))}
      </div>
      <Field
        label={matchMode === 'student' ? '可选班级范围（减少同名歧义）' : '默认班级（源数据没有班级列时使用）'}
        hint={<MatchingNote wizard={wizard} />}
        className="mt-3"
      >
        <Select
          disabled={!classes}
          value={choices.defaultClassId}
          onChange={(event) => wizard.change({ defaultClassId: event.target.value })}
        >
          <option value="">不设默认班级</option>
          {classes?.map(({ id, name: className }) => (
            <option key={id} value={id}>
              {className}
            </option>
          ))}
        </Select>
      </Field>
    </section>
  );
}

/**
 * Returns one note, the first that applies. The roster matters only when students are matched by
 * it, so its state is passed over in `class` mode; while it is being fetched, that is said even if
 * an error is set too.
 */
function MatchingNote({ wizard: { matchMode, classes, classesError, students } }: { wizard: ScoreImport }) {
  if (matchMode === 'student' && students.isFetching) return '正在读取学生名册…';
  if (matchMode === 'student' && students.isError) {
    return messageOf(students.error, '学生名册加载失败，无法按学号或姓名匹配。');
  }
  // Asked before the check for missing classes: a failed load can leave `classes` unset, and the
  // note would then go on saying that they are loading.
  if (classesError) return messageOf(classesError, '班级加载失败，无法预检。');
  if (!classes) return '正在加载可用班级…';
  return '仅可选择当前可用的既有班级；不会创建新班级。';
}
