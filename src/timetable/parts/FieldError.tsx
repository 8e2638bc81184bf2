import { personalTimetableFieldId } from '../model/personal-entry-look.ts';

/** What is wrong with one field of a lesson. */
export function FieldError({ errors, field }: { errors: Record<string, string | undefined>; field: string }) {
  const message = errors[field];
  if (!message) return null;
  return (
    <p id={`${personalTimetableFieldId(field)}-error`} role="alert" className="text-bad text-note">
      {message}
    </p>
  );
}
