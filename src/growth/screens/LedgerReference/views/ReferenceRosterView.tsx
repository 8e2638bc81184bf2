/*
 * Lists the students as toggle buttons, narrowed by a search text and a group chip. The two
 * filters live in this component, while the selection lives in the page state and is changed
 * through `send`. Filtering therefore leaves the selection alone: a chosen student who drops out
 * of the list stays chosen and shows as pressed on coming back.
 */
import { useState } from 'react';
import { Chip } from '#core/kit/Chip.tsx';
import { SearchBox } from '#core/kit/SearchBox.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { matchesStudentQuery } from '#roster/model/student-search.ts';
import { ReferenceSection, ReferenceStudentAvatar } from '../pieces.tsx';
import type { ReferenceViewProps } from '../reference-page.ts';
import { SelectAllButton } from './SelectAllButton.tsx';

/**
 * Stands in the same list as the real group names and serves as chip label, key and filter value,
 * so comparisons must go through this constant.
 */
const EVERYBODY = '全部';

export function ReferenceRosterView({ state, send }: ReferenceViewProps) {
  const [search, setSearch] = useState('');
  const [group, setGroup] = useState(EVERYBODY);
  // Taken from all students and not from those shown; otherwise choosing one group would remove
  // the chips of the others.
  const groups = [EVERYBODY, ...new Set(state.students.map((student) => student.group))];
  // Both filters must agree. The number is turned into a string because the shared matcher is
  // given a student number as text. The heading counts this list, not the class.
  const shown = state.students.filter(
    (student) =>
      (group === EVERYBODY || student.group === group) &&
      matchesStudentQuery({ fullName: student.name, studentNo: String(student.number) }, search),
  );
  return (
    <>
      <SearchBox placeholder="搜索姓名、学号或首字母" value={search} onChange={setSearch} className="w-full" />
      <div className="-my-1 flex gap-2 overflow-x-auto py-1">
        {groups.map((name) => (
          <Chip key={name} pressed={name === group} onClick={() => setGroup(name)}>
            {name}
          </Chip>
        ))}
      </div>
      <ReferenceSection
        title={`${group === EVERYBODY ? '全部学生' : group} · ${shown.length} 人`}
        action={<SelectAllButton state={state} send={send} />}
      >
        {shown.length === 0 && <StatusPanel compact title="没有匹配的学生" description="调整关键词或分组后重试。" />}
        <div className="grid grid-cols-2 gap-2">
          {shown.map((student) => (
            <button
              key={student.id}
              type="button"
              aria-pressed={state.selectedStudentIds.includes(student.id)}
              onClick={() => send({ type: 'TOGGLE_STUDENT', studentId: student.id })}
              className="flex items-center gap-3 rounded-sheet border border-line bg-sheet p-3 text-left transition-colors hover:bg-sunken aria-pressed:border-primary aria-pressed:bg-primary-soft"
            >
              <ReferenceStudentAvatar student={student} />
              <span className="min-w-0">
                <span className="block font-semibold text-ink">{student.name}</span>
                <span className="block text-ink-3 text-note">
                  {student.number} 号 · {student.group}
                </span>
                <span className="block text-note">{student.points} 成长值</span>
                <span className="block text-note">{student.beans} 星粒</span>
              </span>
            </button>
          ))}
        </div>
      </ReferenceSection>
    </>
  );
}
