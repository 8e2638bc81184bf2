import { Children, type ReactNode } from 'react';
import { Field } from '#core/kit/Field.tsx';
import { SheetPart } from '#core/kit/Sheet.tsx';
import { Table } from '#core/kit/Table.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { LONGEST_REASON } from '../../../contract/units.ts';

interface UnitPartProps {
  title: ReactNode;
  /** What is chosen for a new row; it takes the first columns of the form. */
  fields: ReactNode;
  /** Serves the form and every row below it. */
  reason: string;
  onReason: (reason: string) => void;
  submit: ReactNode;
  onSubmit: () => void;
  columns: [string, string];
  /** In place of the table while there are no rows. */
  empty: string;
  children: ReactNode;
}

/** A part of a unit: a form that stands on the columns of the table below it. */
export function UnitPart(props: UnitPartProps) {
  const { title, fields, reason, onReason, submit, onSubmit, columns, empty, children } = props;
  return (
    <>
      <SheetPart className="border-line-strong">
        <h3 className="font-semibold text-ink text-lead">{title}</h3>
        <form
          className="mt-3 grid items-end gap-3 md:grid-cols-[13.25rem_auto_minmax(0,1fr)_auto]"
          onSubmit={(event) => {
            event.preventDefault();
            onSubmit();
          }}
        >
          {fields}
          <Field label="原因" className="md:nth-2:col-span-2">
            <TextInput
              placeholder="审计记录"
              maxLength={LONGEST_REASON}
              value={reason}
              onChange={({ target }) => onReason(target.value)}
            />
          </Field>
          {submit}
        </form>
      </SheetPart>
      {Children.count(children) > 0 ? (
        <Table className="border-line-strong border-t md:[&_th:first-child]:w-58">
          <thead>
            <tr>
              {columns.map((column) => (
                <th key={column}>{column}</th>
              ))}
              <th className="text-right! print:hidden">操作</th>
            </tr>
          </thead>
          <tbody>{children}</tbody>
        </Table>
      ) : (
        <SheetPart className="text-small">{empty}</SheetPart>
      )}
    </>
  );
}
