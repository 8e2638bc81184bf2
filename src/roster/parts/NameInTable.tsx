import { nameBesideNumber } from '../model/student-names.ts';

/** For a table with a column of numbers that phones have no room for: only there does a namesake bear some digits. */
export function NameInTable({ student }: { student: Parameters<typeof nameBesideNumber>[0] }) {
  const name = nameBesideNumber(student);
  return (
    <span className="kit-name">
      {name}
      <span className="md:hidden">{student.fullName.slice(name.length)}</span>
    </span>
  );
}
