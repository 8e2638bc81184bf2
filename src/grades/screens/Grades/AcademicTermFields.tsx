/*
 * Draws a typed school year and a term picked from `TERM_NAMES` as two controlled fields, with no
 * state of their own.
 */
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { academicYearProblem, TERM_NAMES } from '../../model/academic-term.ts';

interface AcademicTerm {
  academicYear: string;
  termName: string;
}

/** When an exam was: what the service takes, and nothing else. */
export function AcademicTermFields({
  value: { academicYear, termName },
  onChange,
  className,
}: {
  value: AcademicTerm;
  /**
   * Gets only the field that has changed, so the owner must merge it: a new term comes without the
   * year.
   */
  onChange: (change: Partial<AcademicTerm>) => void;
  className?: string;
}) {
  // A year with a problem is still passed on; the field merely shows the message.
  return (
    <>
      <Field label="学年" error={academicYearProblem(academicYear)} className={className}>
        <TextInput value={academicYear} onChange={(event) => onChange({ academicYear: event.target.value })} />
      </Field>
      <Field label="学期" className={className}>
        <Select value={termName} onChange={(event) => onChange({ termName: event.target.value })}>
          {TERM_NAMES.map((name) => (
            <option key={name}>{name}</option>
          ))}
        </Select>
      </Field>
    </>
  );
}
