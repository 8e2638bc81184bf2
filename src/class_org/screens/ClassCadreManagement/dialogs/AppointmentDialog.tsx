/*
 * Appoints students to one position and edits that position's details. `PositionPart` shows the
 * details and `StudentPart` the searchable student list; both read the holders from the shared
 * chart store, so the count on one side follows appointments made on the other. The search field
 * keeps the keyboard focus while `nextHighlight` turns its keys into an index in the list. Enter
 * or a click passes the student at that index to `toggleAppointment`. The query and the highlight
 * are local to `StudentPart`.
 */
import { Check, UserRound } from 'lucide-react';
import { type KeyboardEvent, useEffect, useId, useMemo, useRef, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { isComposing } from '#core/kit/is-composing.ts';
import { SearchBox } from '#core/kit/SearchBox.tsx';
import { Spinner } from '#core/kit/Spinner.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { Textarea } from '#core/kit/TextInput.tsx';
import { sortStudents } from '#roster/model/student-order.ts';
import { matchesStudentQuery } from '#roster/model/student-search.ts';
import { getCadreAssignments, getCadreRoleMeta } from '../../../model/cadre/cadre-store.ts';
import { catchFocusInChart } from '../chart/focus-in-chart.ts';
import { EditError } from '../EditError.tsx';
import { PageError } from '../PageError.tsx';
import type { Officer } from '../use-appointments.ts';
import { AUTOSAVE_TEXTS, useCadreField, useCadreText } from '../use-cadre-field.ts';
import { type CadreDialogProps, useCadreWorkspace } from '../workspace.ts';

/** Who holds a position, and what it is about. One searches and presses Enter; the next name can follow at once. */
export function AppointmentDialog({ open, about: { role } }: CadreDialogProps<'appointment'>) {
  const { desk, pageError, close } = useCadreWorkspace();
  // `onClose` runs `desk.flush()` first and keeps the dialog open when that returns a falsy value.
  // A page error takes the place of the edit error, so the two are not shown together.
  return (
    <Dialog
      open={open}
      width="lg"
      onClose={() => desk.flush() && close('appointment')}
      title={`任命 · ${role}`}
      description="搜索后首位学生会自动高亮，可用 Tab 或方向键切换并按 Enter 确认；也可以点击学生。"
      footer={<Button onClick={() => close('appointment')}>完成</Button>}
    >
      {pageError ? (
        <div className="mb-3">
          <PageError />
        </div>
      ) : (
        <EditError />
      )}
      <div className="grid gap-6 md:grid-cols-[240px_1fr]">
        <PositionPart role={role} />
        <StudentPart role={role} />
      </div>
    </Dialog>
  );
}

/**
 * The description shown at the top comes from the store, while the textarea and the two dates are
 * bound to their own field hooks, each addressed by role and part. Starting a new term is blocked
 * while an appointment is being saved.
 */
function PositionPart({ role }: { role: string }) {
  const { chart, isLocked, isBusy, open, appointments } = useCadreWorkspace();
  const { description } = getCadreRoleMeta(chart.store.roleMeta, role);
  const count = getCadreAssignments(chart.store.assignments, role).length;
  const duty = useCadreField({ role, part: 'description' });
  const start = useCadreText({ role, part: 'startDate' });
  const end = useCadreText({ role, part: 'endDate' });
  // The effect does nothing on mount and returns only a cleanup, which runs when this part
  // unmounts or the role changes. The cleanup holds the role it was created with, so after a
  // change it passes on the former role, not the new one.
  useEffect(() => () => catchFocusInChart({ kind: 'role', nodeId: '', role }), [role]);
  return (
    <section aria-label="任命岗位信息" className="flex min-w-0 flex-col gap-3 max-md:order-last">
      <div>
        <p className="text-ink-3 text-note">当前岗位</p>
        <h3 className="font-semibold text-ink text-lead wrap-anywhere">{role}</h3>
        <p className="text-small wrap-anywhere">{description || '尚未填写岗位职责'}</p>
      </div>
      <p className="text-small">
        已任命 <span className="font-semibold text-ink text-lead">{count}</span> 人
      </p>
      <details
        className="scroll-mb-4 border-line border-t pt-3"
        onToggle={({ currentTarget }) => currentTarget.open && currentTarget.scrollIntoView({ block: 'nearest' })}
      >
        <summary className="text-primary text-small">编辑岗位信息</summary>
        <div className="flex flex-col gap-3 pt-3">
          <Field label="岗位职责">
            <Textarea {...duty} placeholder="填写岗位职责" />
          </Field>
          <Field label="任期开始">
            <DateInput value={start.text} onChange={start.type} disabled={isLocked} clearable />
          </Field>
          <Field label="任期结束">
            <DateInput value={end.text} onChange={end.type} disabled={isLocked} clearable />
          </Field>
          <p role="status" className="text-ink-3 text-note">
            {AUTOSAVE_TEXTS[chart.autosave]}
          </p>
          <Button
            variant="secondary"
            size="sm"
            disabled={isBusy || appointments.isAppointing}
            onClick={() => open('term', {})}
          >
            开始新一届
          </Button>
        </div>
      </details>
    </section>
  );
}

/**
 * Direction of each arrow key in the list. A key missing here gives no step, so `nextHighlight`
 * leaves it to the field.
 */
const ENDS: Partial<Record<string, 1 | -1>> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 };

/** Where a key leads from the highlighted student; nothing when it means something else in the field. */
function nextHighlight({ key, shiftKey, currentTarget }: KeyboardEvent<HTMLInputElement>, from: number, count: number) {
  const { selectionStart, selectionEnd, value } = currentTarget;
  // With no matches there is nowhere to go, and the remainder at the end would be NaN.
  if (count === 0) return undefined;
  if (key === 'Tab') {
    // Tab doesn't wrap. With 3 matches, Tab from index 2 gives 3, which is out of range, so the
    // result is undefined and the browser moves the focus on as usual. Wrapping here would trap
    // keyboard users in the field.
    const next = from + (shiftKey ? -1 : 1);
    return next >= 0 && next < count ? next : undefined;
  }
  const step = ENDS[key];
  if (!step) return undefined;
  // Right and Left move the highlight only when the caret can't go further that way. In “li”,
  // Right at caret position 1 still moves the caret, and at position 2 it moves the highlight. In
  // an empty field both keys move the highlight at once.
  const edge = step > 0 ? value.length : 0;
  // Both ends of the selection must sit on the edge, so an arrow key pressed with text selected
  // still collapses the selection. Up and Down skip this test.
  if (key !== 'ArrowDown' && key !== 'ArrowUp' && (selectionStart !== edge || selectionEnd !== edge)) return undefined;
  // Arrows wrap around. Adding `count` keeps the sum from going negative: with 5 matches, Up from
  // 0 gives (0 - 1 + 5) % 5 = 4, and Down from 4 gives 10 % 5 = 0.
  return (from + step + count) % count;
}

function StudentPart({ role }: { role: string }) {
  const { chart, students, isRosterLoading, isBusy, appointments } = useCadreWorkspace();
  const [query, setQuery] = useState('');
  // This is the requested index, which may lie beyond a list that has since become shorter. Read
  // `current` for the row that is really highlighted.
  const [highlight, setHighlight] = useState(0);
  const list = useRef<HTMLDivElement>(null);
  const listId = useId();
  const holders = getCadreAssignments(chart.store.assignments, role);
  const { history } = chart.store;
  // Holders who are missing from the roster come first and are not filtered by the query, so they
  // stay in reach to be toggled whatever is typed. The students who match follow, ordered by
  // student number.
  const matches = useMemo(() => {
    const known = new Set(students.map(({ id }) => id));
    // While the roster is loading, `students` may not hold everyone yet, and holders would wrongly
    // be listed as having left the class. The loading flag keeps this group empty until then.
    const gone = holders
      .filter((id) => !isRosterLoading && !known.has(id))
      .map((id): Officer => {
        // The name is taken from the first history entry with this id, or from a fixed text when
        // the history has none.
        const fullName = history.find(({ studentId }) => studentId === id)?.studentName ?? '名册未找到该学生';
        return { id, fullName, studentNo: '已不在班级' };
      });
    const found = students.filter((student) => matchesStudentQuery(student, query));
    return [...gone, ...sortStudents<Officer>(found, 'STUDENT_NO', 'ASC')];
  }, [students, isRosterLoading, holders, history, query]);
  // Clamps the highlight to the list: 7 with 3 matches becomes 2. With no matches it is -1, so
  // `matches[current]` is undefined, Enter appoints nobody and no active descendant is announced.
  const current = Math.min(highlight, matches.length - 1);
  const isDisabled = isBusy || appointments.isTermChanging;

  // The list renders one button per match and nothing else, so a child's position equals its index
  // in `matches`. An extra element inside the list would shift this lookup. `nearest` leaves the
  // list still when the row is already visible.
  useEffect(() => {
    list.current?.children[current]?.scrollIntoView({ block: 'nearest' });
  }, [current]);

  function onKeyDown(event: KeyboardEvent<HTMLInputElement>) {
    // With an input method, Enter and the arrows belong to the candidate list while text is being
    // composed. Without this return, confirming a candidate would also appoint the highlighted
    // student.
    if (isComposing(event)) return;
    const student = matches[current];
    // Enter toggles, so pressing it on a student who already holds the position goes through the
    // same call as appointing one. It then falls through harmlessly, because `nextHighlight` has
    // no move for Enter.
    if (event.key === 'Enter' && student) {
      event.preventDefault();
      void appointments.toggleAppointment(role, student);
    }
    const next = nextHighlight(event, current, matches.length);
    // The default action is cancelled only when the highlight moves; otherwise the caret or the
    // focus moves as the browser would do it.
    if (next === undefined) return;
    event.preventDefault();
    setHighlight(next);
  }

  return (
    <section aria-label="班级学生列表" className="flex min-w-0 flex-col gap-2">
      <h3 className="font-semibold text-ink text-small">学生列表</h3>
      <p className="text-ink-3 text-note">
        已任命 {holders.length} 人 · 搜索后自动高亮首位，Tab/方向键切换，Enter确认；也可点击学生
      </p>
      <SearchBox
        data-initial-focus
        aria-label="搜索班级学生"
        placeholder="搜索姓名、学号或首字母"
        role="combobox"
        aria-expanded
        aria-controls={listId}
        aria-activedescendant={matches[current] && `${listId}-${current}`}
        value={query}
        onChange={(text) => {
          setQuery(text);
          // A new query produces a different list, in which the old index would point at an
          // unrelated student. Going back to 0 lets Enter take the first match.
          setHighlight(0);
        }}
        onKeyDown={onKeyDown}
      />
      {isRosterLoading ? (
        <p className="py-4 text-center text-ink-3 text-small">正在读取学生名册…</p>
      ) : matches.length === 0 ? (
        <StatusPanel compact title="没有匹配的学生" description="换一个姓名、学号或首字母继续搜索。" />
      ) : null}
      <div
        ref={list}
        id={listId}
        role="listbox"
        aria-label="班级学生"
        aria-multiselectable
        className="max-h-80 overflow-y-auto overscroll-contain rounded-control border border-line empty:hidden"
      >
        {matches.map((student, index) => {
          // Holding the position is what `aria-selected` reports. The highlight is separate, and
          // is announced through `aria-activedescendant` on the search field.
          const isHolder = holders.includes(student.id);
          const isSaving = appointments.isBeingAppointed(role, student.id);
          return (
            <button
              key={student.id}
              id={`${listId}-${index}`}
              type="button"
              role="option"
              tabIndex={-1}
              aria-selected={isHolder}
              disabled={isDisabled}
              // The focus stays in the search, where the next name is typed.
              onMouseDown={(event) => event.preventDefault()}
              onPointerMove={() => setHighlight(index)}
              onClick={({ detail }) => {
                // The second click of a double click arrives with a detail of 2 and would toggle
                // the same student a second time. Clicks without a pointer have 0 and pass.
                if (detail > 1) return; // a double click is one choice
                // Arrow keys then continue from the clicked row, even when no pointer movement
                // came before the click.
                setHighlight(index);
                void appointments.toggleAppointment(role, student);
              }}
              className={classNames(
                'flex h-11 w-full items-center gap-3 border-line px-3 text-left not-first:border-t disabled:text-ink-3',
                index === current && 'bg-sunken',
              )}
            >
              <span
                aria-hidden="true"
                className={classNames(
                  'flex size-7 shrink-0 items-center justify-center rounded-full font-semibold text-small',
                  isHolder ? 'bg-primary text-on-primary' : 'bg-primary-soft text-primary',
                )}
              >
                {isHolder ? <UserRound /> : [...student.fullName][0]}
              </span>
              <span className="kit-name font-semibold text-ink">{student.fullName}</span>
              <span className="min-w-0 flex-1 truncate text-ink-3 text-note">{student.studentNo || '未填写学号'}</span>
              {isSaving ? <Spinner /> : null}
              <span className={classNames('flex items-center gap-1 text-note', isHolder ? 'text-good' : 'text-ink-3')}>
                {isHolder ? <Check className="size-3.5" /> : null}
                {isHolder ? '已任命' : '任命'}
              </span>
            </button>
          );
        })}
      </div>
    </section>
  );
}
