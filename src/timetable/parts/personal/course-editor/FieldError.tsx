import { personalTimetableFieldId } from '../../../model/personal-entry-look.ts';

/** What is wrong with one field of a course, for the `error` of its kit field. */
export function FieldError({ errors, field }: { errors: Record<string, string | undefined>; field: string }) {
  const message = errors[field];
  return message ? <span id={`${personalTimetableFieldId(field)}-error`}>{message}</span> : null;
}
