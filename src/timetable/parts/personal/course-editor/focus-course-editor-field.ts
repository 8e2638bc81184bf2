/*
 * Scrolls to a field of the editor, focuses it and marks it for 900 milliseconds with a class that
 * the editor's form draws as a ring.
 */
import { personalTimetableFieldId } from '../../../model/personal-entry-look.ts';

const ATTENTION = 'timetable-field-attention';
const timers = new WeakMap<Element, ReturnType<typeof setTimeout>>();

/** Leads to the field that is wrong, once its message has been drawn. */
export function focusCourseEditorField(field: string): void {
  setTimeout(() => {
    const control = document.getElementById(personalTimetableFieldId(field));
    if (!control) return;
    const isCalm = window.matchMedia('(prefers-reduced-motion: reduce)').matches;
    control.scrollIntoView({ block: 'center', behavior: isCalm ? 'auto' : 'smooth' });
    control.focus({ preventScroll: true });
    // Otherwise the timer of an earlier call would take the new mark off too soon.
    clearTimeout(timers.get(control));
    control.classList.add(ATTENTION);
    timers.set(
      control,
      setTimeout(() => control.classList.remove(ATTENTION), 900),
    );
  }, 0);
}
