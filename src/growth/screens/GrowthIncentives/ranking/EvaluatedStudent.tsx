/*
 * Draws one student as a button that either opens an evaluation or, in selecting mode, switches
 * the choice of that student. It holds no state: what it shows follows from its props, and a press
 * is reported with the student's id. The spoken name changes with the mode, so it tells what the
 * next press will do.
 */
import { Check } from 'lucide-react';
import { memo } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { StudentAvatar } from '#roster/parts/student-avatar/StudentAvatar.tsx';
import type { SeatedStudent } from '#seating/parts/SeatedClass.tsx';

/** What a press on a student does, in words. */
export const pressName = (fullName: string, isSelecting: boolean, isSelected: boolean) =>
  `${isSelecting ? (isSelected ? '取消选择' : '选择') : '点评'} ${fullName}`;

/** One student in the room. Drawn again only when something of their own has changed: a press must not cost the room. */
export const EvaluatedStudent = memo(function EvaluatedStudent({
  studentId,
  fullName,
  gender,
  size,
  isTabStop,
  isSelecting,
  isSelected,
  isEvaluated,
  disabled,
  onPress,
}: SeatedStudent & {
  studentId: string;
  fullName: string;
  gender: string | null;
  isSelecting: boolean;
  isSelected: boolean;
  /** The dialog about this student stands open. */
  isEvaluated: boolean;
  disabled: boolean;
  /**
   * Receives the id so that one function can serve all students. The caller must keep that
   * function the same between drawings: memo compares props by identity, and a new function each
   * time would redraw every student.
   */
  onPress: (studentId: string) => void;
}) {
  // Background and bold name mark both a chosen student and one whose dialog is open; the outline
  // and the tick follow isSelected alone.
  const isMarked = isSelected || isEvaluated;
  // The pressed state is given only in selecting mode, since otherwise the button is no toggle.
  // Students with tabIndex -1 are skipped by the Tab key but can still take focus by a click or
  // from code.
  return (
    <button
      type="button"
      data-student-cell={studentId}
      tabIndex={isTabStop ? 0 : -1}
      aria-label={pressName(fullName, isSelecting, isSelected)}
      aria-pressed={isSelecting ? isSelected : undefined}
      disabled={disabled}
      onClick={() => onPress(studentId)}
      className={classNames(
        'flex w-full min-w-0 flex-col items-center gap-2 rounded-control px-1 pt-2 pb-1.5 text-small transition-colors',
        'disabled:opacity-60',
        isMarked ? 'bg-primary-soft' : 'hover:bg-sunken',
      )}
    >
      <span className={classNames('relative', size === 'md' ? 'size-11' : 'size-9')}>
        <StudentAvatar
          studentId={studentId}
          studentName={fullName}
          gender={gender}
          className={classNames(
            'size-full rounded-full outline-2 outline-offset-2',
            isSelected ? 'outline-primary' : isSelecting ? 'outline-line-strong' : 'outline-transparent',
          )}
        />
        {isSelecting && (
          <span
            className={classNames(
              'absolute -right-2 -bottom-1.5 grid size-5 place-items-center rounded-full border',
              isSelected ? 'border-primary bg-primary text-on-primary' : 'border-field bg-sheet text-transparent',
            )}
          >
            <Check className="size-3.5" />
          </span>
        )}
      </span>
      <span className={classNames('kit-name text-ink', isMarked && 'font-semibold')}>{fullName}</span>
    </button>
  );
});
