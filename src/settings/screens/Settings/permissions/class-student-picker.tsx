/*
 * Provides the choice of a class and one of its students, as a hook that holds the state and two
 * selects that show it. The chosen class id drives the roster load, and its students fill the
 * second select. The selects are controlled by their parent, so a section can put its own handler
 * in between. An empty string means that nothing is chosen.
 */
import { useState } from 'react';
import { useClasses } from '#core/classes/use-classes.ts';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { messageOf } from '#core/request/errors.ts';
import type { RosterStudent } from '#roster/contract.ts';
import { useClassRoster } from '#roster/parts/use-class-roster.ts';

type ListedStudent = Pick<RosterStudent, 'fullName' | 'studentNo'>;

/**
 * A missing or empty number reads 无学号, so the brackets are never left blank.
 */
export const studentLabel = ({ fullName, studentNo }: ListedStudent) => `${fullName}（${studentNo || '无学号'}）`;

/** A class and one of its students, chosen for one section alone: the workbench stays with its own class. */
export function useClassStudentPicker() {
  // Each call of the hook has its own pair of ids; two sections can show different classes.
  const [selectedClassId, setSelectedClassId] = useState('');
  const [selectedStudentId, setSelectedStudentId] = useState('');
  const { data: classes = [] } = useClasses();
  const roster = useClassRoster(selectedClassId);
  // Used only when the roster is not loading, so one status line serves both progress and failure.
  const failure = roster.isError ? messageOf(roster.error, '学生读取失败') : '';

  return {
    classes,
    selectedClassId,
    students: roster.data ?? [],
    studentsError: roster.isLoading ? '正在读取学生…' : failure,
    selectedStudentId,
    // The student belongs to the former class, so a new class must clear the choice; otherwise an
    // id from another class could be submitted.
    setSelectedClassId(classId: string) {
      setSelectedClassId(classId);
      setSelectedStudentId('');
    },
    setSelectedStudentId,
  };
}

export function ClassSelect({
  classes,
  value,
  onChange,
  label,
}: {
  classes: readonly ClassRecord[];
  value: string;
  onChange: (classId: string) => void;
  label: string;
}) {
  return (
    <Field label={label}>
      <Select value={value} onChange={({ target }) => onChange(target.value)}>
        <option value="">选择班级</option>
        {classes.map(({ id, name }) => (
          <option key={id} value={id}>
            {name}
          </option>
        ))}
      </Select>
    </Field>
  );
}

/**
 * Takes its value from outside; the empty option reports '' and so undoes a choice.
 */
export function StudentSelect({
  students,
  value,
  disabled,
  onChange,
}: {
  students: readonly RosterStudent[];
  value: string;
  disabled?: boolean;
  onChange: (studentId: string) => void;
}) {
  return (
    <Field label="学生">
      <Select value={value} disabled={disabled} onChange={({ target }) => onChange(target.value)}>
        <option value="">选择学生</option>
        {students.map((student) => (
          <option key={student.id} value={student.id}>
            {studentLabel(student)}
          </option>
        ))}
      </Select>
    </Field>
  );
}
