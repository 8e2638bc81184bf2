/*
 * Ties a control of the course editor to one draft field: the field's name gives the id to focus
 * and finds the message to show.
 */
import type { ReactNode } from 'react';
import { Field } from '#core/kit/Field.tsx';
import type { CourseDraft } from '../../../model/personal-course-draft.ts';
import { personalTimetableFieldId } from '../../../model/personal-entry-look.ts';
import { FieldError } from './FieldError.tsx';

/** The editor's fields have one draft in common. */
export interface CourseForm {
  draft: CourseDraft;
  errors: Record<string, string>;
  change: (fields: Partial<CourseDraft>) => void;
}

interface CourseFieldProps {
  form: CourseForm;
  name: keyof CourseDraft;
  label: ReactNode;
  hint?: ReactNode;
  children: ReactNode;
}

export function CourseField({ form: { errors }, name, label, hint, children }: CourseFieldProps) {
  // FieldError is made only when there is a message, since an element that draws nothing would
  // still count as an error given.
  const error = errors[name] ? <FieldError errors={errors} field={name} /> : undefined;
  return (
    <Field id={personalTimetableFieldId(name)} label={label} hint={hint} error={error}>
      {children}
    </Field>
  );
}
