import { Checkbox } from '#core/kit/Checkbox.tsx';
import type { RosterStudent } from '#roster/contract.ts';

/** The students of the class to choose from, in a box that scrolls by itself. */
export function StudentToggles({
  students,
  chosen,
  disabled,
  onToggle,
}: {
  students: readonly RosterStudent[];
  chosen: readonly string[];
  disabled?: boolean;
  onToggle: (studentId: string) => void;
}) {
  return (
    <ul className="max-h-56 overflow-y-auto overscroll-contain rounded-control border border-line px-3 py-1">
      {students.map(({ id, fullName, studentNo }) => (
        <li key={id}>
          <Checkbox
            checked={chosen.includes(id)}
            disabled={disabled}
            onChange={() => onToggle(id)}
            className="w-full py-1"
          >
            <span>
              <span className="text-ink">{fullName}</span>
              {studentNo && <span className="text-ink-3 text-small">（{studentNo}）</span>}
            </span>
          </Checkbox>
        </li>
      ))}
    </ul>
  );
}

/** With the student at the end, or without who was chosen already. */
export const toggled = (chosen: readonly string[], studentId: string): string[] =>
  chosen.includes(studentId) ? chosen.filter((id) => id !== studentId) : [...chosen, studentId];
