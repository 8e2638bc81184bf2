import { useId, useMemo } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Radio } from '#core/kit/Checkbox.tsx';
import { Select } from '#core/kit/Select.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { Table } from '#core/kit/Table.tsx';
import { IMPORT_FIELDS, type ImportField } from '../../contract/student-import.ts';
import { findDoubtfulTexts } from '../../model/import/doubtful-texts.ts';
import { IMPORT_FIELD_LABELS } from '../../model/import/import-fields.ts';
import { Doubt } from './Doubt.tsx';
import { LengthProblems, MappingNotes } from './MappingNotes.tsx';
import type { LoadedTable } from './read-source.ts';
import type { StudentImport } from './use-student-import.ts';
import { WizardFooter } from './WizardFooter.tsx';

const REQUIRED: readonly ImportField[] = ['studentNo', 'fullName'];

export function MappingStep({ wizard, table }: { wizard: StudentImport; table: LoadedTable }) {
  const { rows, isBusy } = wizard;
  const isMapped = REQUIRED.every((field) => table.mapping[field]);
  const isReady = wizard.areRowsReady && table.fingerprint !== '' && isMapped;
  return (
    <div className="flex flex-col gap-4">
      <div className="flex items-center gap-2">
        <h3 className="font-semibold text-ink text-lead">智能匹配与预检</h3>
        <StatusBadge>{rows.length} 行</StatusBadge>
        <span className="ml-auto truncate text-ink-3 text-note">{table.sourceLabel}</span>
      </div>
      <MappingNotes table={table} rowCount={rows.length} isClub={wizard.isClub} />
      <FieldTable wizard={wizard} table={table} />
      <ExistingStudents wizard={wizard} />
      {isMapped ? <LengthProblems rows={rows} /> : null}
      <WizardFooter wizard={wizard}>
        <Button variant="ghost" disabled={isBusy} onClick={() => wizard.goTo(1)}>
          上一步
        </Button>
        <span className="flex-1 text-right text-ink-3 text-note">学号和姓名是必填映射</span>
        <Button
          className="max-md:w-full"
          disabled={!isReady}
          loading={isBusy}
          loadingText="正在预检…"
          onClick={wizard.precheck}
        >
          下一步：预检并查看结果
        </Button>
      </WizardFooter>
    </div>
  );
}

function FieldTable({ wizard, table: { headers, records, mapping } }: { wizard: StudentImport; table: LoadedTable }) {
  const id = useId();
  const doubts = useMemo(() => findDoubtfulTexts(records, mapping), [records, mapping]);
  const preview = (field: ImportField) => (
    <>
      <span className="block truncate max-md:text-ink-3 max-md:text-note">
        {(mapping[field] && records[0]?.[mapping[field]]) || '—'}
      </span>
      <Doubt {...doubts.get(field)} />
    </>
  );
  return (
    <div className="overflow-hidden rounded-sheet border border-line [--top-bar:0px]">
      <Table>
        <thead>
          <tr>
            <th>学生资料</th>
            <th>文件中的列</th>
            <th className="max-md:hidden">第一行</th>
          </tr>
        </thead>
        <tbody>
          {IMPORT_FIELDS.map((field) => (
            <tr key={field}>
              <td className="max-md:py-2!">
                <label htmlFor={`${id}-${field}`} className="text-ink">
                  {IMPORT_FIELD_LABELS[field]}
                  {REQUIRED.includes(field) ? <span className="text-bad"> *</span> : null}
                </label>
                <div className="md:hidden">{preview(field)}</div>
              </td>
              <td className="max-md:w-1/2 max-md:pr-4!">
                <Select
                  small
                  id={`${id}-${field}`}
                  className="w-full max-w-50"
                  value={mapping[field]}
                  disabled={wizard.isBusy}
                  onChange={(event) => wizard.mapField({ [field]: event.target.value })}
                >
                  <option value="">不映射</option>
                  {headers.map((header) => (
                    <option key={header} value={header}>
                      {header}
                    </option>
                  ))}
                </Select>
              </td>
              <td className="w-[45%] max-w-0 py-1.5! max-md:hidden">{preview(field)}</td>
            </tr>
          ))}
        </tbody>
      </Table>
    </div>
  );
}

function ExistingStudents({ wizard: { overwrite, setOverwrite, isBusy } }: { wizard: StudentImport }) {
  const name = useId();
  const choices = [
    { label: '跳过', value: false },
    { label: '覆盖已映射字段', value: true },
  ];
  return (
    <fieldset className="flex flex-wrap items-center gap-x-5 gap-y-1">
      <legend className="float-left mr-5 font-semibold text-ink text-small">文件中已存在的学生</legend>
      {choices.map(({ label, value }) => (
        <Radio
          key={label}
          name={name}
          checked={overwrite === value}
          disabled={isBusy}
          onChange={() => setOverwrite(value)}
        >
          {label}
        </Radio>
      ))}
    </fieldset>
  );
}
