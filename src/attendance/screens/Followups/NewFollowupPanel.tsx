/*
 * Collects the students, the description and the optional details of a new follow-up in a side
 * panel, and sends them once they pass the checks. The chosen students live apart from the rest of
 * the draft, because a link, the arriving roster, clicks and pasted lists all change them. The
 * picker holds just its search text and its notice, and hands each new choice up to the panel,
 * which owns the list. Saving goes through the write function of the shared follow-ups hook, so
 * busy state and messages are those of the page. The draft is emptied only after a successful
 * save.
 */
import { X } from 'lucide-react';
import { type ClipboardEvent, type ReactNode, useEffect, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Switch } from '#core/kit/Checkbox.tsx';
import { Chip } from '#core/kit/Chip.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Field } from '#core/kit/Field.tsx';
import { LimitedTextarea } from '#core/kit/LimitedField.tsx';
import { once } from '#core/kit/once.ts';
import { SearchBox } from '#core/kit/SearchBox.tsx';
import { SidePanel } from '#core/kit/SidePanel.tsx';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import { messageOf } from '#core/request/errors.ts';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import type { RosterStudent } from '#roster/contract.ts';
import { tellApart } from '#roster/model/student-names.ts';
import { matchesStudentQuery } from '#roster/model/student-search.ts';
import { useClassRoster } from '#roster/parts/use-class-roster.ts';
import { preferenceDefaults } from '#shell/preferences/model/preference-keys.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';
import { createFollowup } from '../../client/followups.ts';
import { LONGEST_FOLLOWUP_TEXT, type StudentFollowup } from '../../contract/followups.ts';
import { quickDueDates } from '../../model/followups.ts';
import { choiceWithin, chosenBy, readPastedStudents } from '../../model/student-choice.ts';
import { PanelMessage } from './PanelMessage.tsx';
import { StudentToggles, toggled } from './StudentToggles.tsx';
import type { Followups } from './use-followups.ts';

/**
 * The empty string means "not set" for tag and due date, which suits the inputs; create() turns it
 * into null for the request. The shape of this object also limits what change() accepts.
 */
const BLANK = { description: '', tag: '', dueDate: '', sharedWithClass: false };

/** Writes down what has to be kept in view. Closing it keeps the draft. */
export function NewFollowupPanel({
  classId,
  askedStudentId,
  open,
  followups,
  focusOn,
  onCreated,
  onClose,
}: {
  /**
   * While it is undefined no roster is read and create() returns without sending anything.
   */
  classId: string | undefined;
  /** Chosen in advance by whoever led here. */
  askedStudentId: string | null;
  /**
   * Closing merely takes the panel's name away from SidePanel. The state sits in this component,
   * so the draft lasts for as long as the parent keeps it mounted.
   */
  open: boolean;
  followups: Followups;
  focusOn: number | null;
  /**
   * Gets the follow-up as write returned it, after the draft has been reset.
   */
  onCreated: (created: StudentFollowup) => void;
  onClose: () => void;
}) {
  const { isBusy, complain, write } = followups;
  // The initial value counts for the first render alone; a student named later by a link comes in
  // through the effect below.
  const [studentIds, setStudentIds] = useState(askedStudentId ? [askedStudentId] : []);
  // True while nobody has deliberately picked the students: neither a link nor the teacher's own
  // hand. It is handed to chosenBy, which weighs the next choice against the current one.
  const [isProposal, setProposal] = useState(!askedStudentId);
  const [draft, setDraft] = useState(BLANK);
  // Builds on the draft of this render, so two calls within one event would lose the first patch.
  // Fields that change together belong in a single patch.
  const change = (patch: Partial<typeof BLANK>) => setDraft({ ...draft, ...patch });
  const tags = useTags();
  // Asks for the roster only while the panel is open, so a closed panel causes no request of its
  // own.
  const roster = useClassRoster(classId, open);
  // Checks, the unsaved-work guard and the request all use the trimmed text, so a description of
  // mere spaces counts as empty. The textarea keeps showing what was typed.
  const description = draft.description.trim();

  // A new link replaces whatever was chosen before. When the link goes away (null) the choice
  // stays as it is.
  useEffect(() => {
    if (!askedStudentId) return;
    setStudentIds([askedStudentId]);
    setProposal(false);
  }, [askedStudentId]);

  // Removed chips, ticked boxes and pasted lists all end here. From then on the choice is the
  // teacher's own and no longer a proposal.
  function choose(chosen: string[]) {
    setStudentIds(chosenBy(chosen, studentIds, isProposal));
    setProposal(false);
  }

  // Undefined until the roster has arrived, which is why the code below tests it before use.
  const { data: students } = roster;
  // A tag, a date or the switch alone does not count as unsaved work; the description does.
  useUnsavedWork(description !== '');
  // Tells choiceWithin whether the current students were picked on purpose: something is written
  // already, or a link named one.
  const isMeant = description !== '' || askedStudentId !== null;
  // Falsy until the roster is there, so no warning flashes while it loads. With "s9" asked for and
  // a roster of "s1" and "s2" it is true; the alert then shows until somebody else is chosen.
  const isAskedMissing = students && askedStudentId && !students.some(({ id }) => id === askedStudentId);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only when the class's students arrive, or a link names one
  useEffect(() => {
    // Must come after the effect that takes over the asked student. When the link changes, both
    // run in one pass, and the updater form receives the list set there instead of the one from
    // the last render. Typing changes isMeant but does not run this again; its value at that
    // moment is used.
    if (students) setStudentIds((chosen) => choiceWithin(students, chosen, isMeant));
  }, [students, askedStudentId]);

  async function create() {
    // The button is disabled without students, but not without a class, so that case ends here
    // silently.
    if (!classId || studentIds.length === 0) return;
    // Measured on the trimmed text, both ends included. complain() shows the sentence in the
    // footer and nothing is sent.
    if (description.length < 1 || description.length > LONGEST_FOLLOWUP_TEXT)
      return complain(`事项描述应为 1 至 ${LONGEST_FOLLOWUP_TEXT} 字。`);
    const { tag, dueDate, sharedWithClass } = draft;
    // The panel's message, the toast and the reload of the list are left to write. An empty tag or
    // date leaves as null.
    const created = await write(
      () =>
        createFollowup({
          classId,
          studentIds,
          description,
          tag: tag || null,
          dueDate: dueDate || null,
          sharedWithClass,
        }),
      { done: '跟进事项已创建，已打开事项详情。', toast: '创建成功', failure: '创建跟进事项失败，请稍后重试。' },
    );
    // Nothing comes back when the save was refused. Returning here keeps the draft, so the teacher
    // can try again without retyping.
    if (!created) return;
    // The students are not cleared with the draft. They stay as a proposal for the next follow-up,
    // which is what the flag below records.
    setDraft(BLANK);
    setProposal(true);
    onCreated(created);
  }

  return (
    <SidePanel
      about={open ? 'new-followup' : undefined}
      focusOn={focusOn}
      onClose={onClose}
      title="新建事项"
      description="把需要持续关注的学生事务记下来，让下一步有明确日期。"
      footer={
        <>
          <PanelMessage message={followups.message} />
          <div className="flex flex-1 justify-end gap-2">
            <Button variant="secondary" onClick={onClose}>
              取消
            </Button>
            <Button
              loading={isBusy}
              loadingText="正在保存…"
              disabled={studentIds.length === 0 || !description}
              onClick={create}
            >
              创建并打开事项
            </Button>
          </div>
        </>
      }
    >
      <div className="flex flex-col gap-4">
        <fieldset className="flex flex-col gap-2">
          <legend className="mb-1 text-small">关联学生</legend>
          {isAskedMissing && studentIds.length === 0 && (
            <p role="alert" className="text-small text-warn">
              这名学生不在本班在读名册，请重新选择学生。
            </p>
          )}
          {roster.isError ? (
            <p role="alert" className="text-bad text-small">
              ⚠ {messageOf(roster.error, '暂时无法读取学生名册。')}
            </p>
          ) : (
            <StudentPicker roster={students} chosen={studentIds} disabled={isBusy} onChange={choose} />
          )}
        </fieldset>
        <Field label="事项描述" required>
          <LimitedTextarea
            data-unwatched
            rows={5}
            maxLength={LONGEST_FOLLOWUP_TEXT}
            placeholder="例如：课后补交作业情况需持续关注。"
            value={draft.description}
            onValueChange={(text) => change({ description: text })}
          />
        </Field>
        <Choice label="类型标签">
          {tags.map((tag) => (
            <Chip key={tag} pressed={tag === draft.tag} onClick={() => change({ tag: tag === draft.tag ? '' : tag })}>
              {tag}
            </Chip>
          ))}
        </Choice>
        <Choice label="下次跟进日">
          {quickDueDates().map(({ label, day }) => (
            <Chip key={label} pressed={day === draft.dueDate} onClick={() => change({ dueDate: day })}>
              {label}
            </Chip>
          ))}
          <DateInput
            aria-label="下次跟进日"
            clearable
            value={draft.dueDate}
            onChange={(dueDate) => change({ dueDate })}
          />
        </Choice>
        <div>
          <Switch
            checked={draft.sharedWithClass}
            onChange={(event) => change({ sharedWithClass: event.target.checked })}
          >
            向同班教师可见
          </Switch>
          <p className="text-ink-3 text-note">默认关闭；仅有当前班级日常工作读取权限的教师可查看</p>
        </div>
      </div>
    </SidePanel>
  );
}

/**
 * Puts the controls for one field of the draft under a common name, for the eye and for screen
 * readers.
 */
function Choice({ label, children }: { label: string; children: ReactNode }) {
  return (
    <fieldset aria-label={label} className="flex flex-wrap gap-2">
      <legend className="mb-1 text-small">{label}</legend>
      {children}
    </fieldset>
  );
}

/** The teacher's own tags; who keeps none is offered the usual ones. */
function useTags(): readonly string[] {
  const { session } = useSession();
  // Without a session there is no owner to look up, and the falsy value is passed on as it is.
  const { value } = usePreference(session && sessionOwnerId(session), 'personal.followups.tags');
  // An empty list falls back to the defaults, so the row of tags is not left bare because a
  // teacher removed all of theirs.
  return value.length > 0 ? value : preferenceDefaults['personal.followups.tags'];
}

function StudentPicker({
  roster,
  chosen,
  disabled,
  onChange,
}: {
  /**
   * Undefined means still loading; an empty array means a class without students. The picker words
   * the two differently.
   */
  roster: readonly RosterStudent[] | undefined;
  chosen: readonly string[];
  disabled: boolean;
  onChange: (studentIds: string[]) => void;
}) {
  const [search, setSearch] = useState('');
  // Reports on the last paste. isComplete picks its colour: good when true, a warning otherwise.
  const [notice, setNotice] = useState<{ text: string; isComplete: boolean } | null>(null);

  function paste(event: ClipboardEvent) {
    // Before the roster is loaded, or when the reader finds no list of students in the text, the
    // result is falsy and the browser pastes as usual, so a single name can still be searched for.
    const pasted = roster && readPastedStudents(event.clipboardData.getData('text'), roster, chosen);
    if (!pasted) return;
    // The list has become a choice of students, so its raw text must not land in the search box as
    // well.
    event.preventDefault();
    // Added to those already chosen, in one call: separate calls would each start from the same
    // old list and the last would win.
    onChange([...chosen, ...pasted.added]);
    setSearch('');
    setNotice({ text: pasted.notice, isComplete: pasted.isComplete });
  }

  // Filters the toggles alone. The chips above come from the whole roster, so chosen students stay
  // visible and removable whatever the search says; an id that is not in the roster gets no chip.
  const found = roster?.filter((student) => matchesStudentQuery(student, search));
  return (
    <>
      <ul className="flex flex-wrap gap-1.5 empty:hidden">
        {tellApart(roster ?? [], 'LAST_DIGITS')
          .filter(({ id }) => chosen.includes(id))
          .map(({ id, fullName }) => (
            <li key={id}>
              <Chip
                pressed
                aria-label={`移除关联学生：${fullName}`}
                disabled={disabled}
                onClick={once(() => onChange(toggled(chosen, id)))}
              >
                {fullName}
                <X className="size-3.5" />
              </Chip>
            </li>
          ))}
      </ul>
      <SearchBox
        aria-label="搜索关联学生"
        placeholder="搜索姓名、学号或首字母；可粘贴多人名单"
        value={search}
        disabled={disabled || !roster}
        onChange={(text) => {
          // The notice speaks of the last paste and goes as soon as the teacher types again.
          setNotice(null);
          setSearch(text);
        }}
        onPaste={paste}
      />
      {notice && (
        <p role="status" className={classNames('text-note', notice.isComplete ? 'text-good' : 'text-warn')}>
          {notice.text}
        </p>
      )}
      {found && found.length > 0 ? (
        <StudentToggles
          students={found}
          chosen={chosen}
          disabled={disabled}
          onToggle={(id) => onChange(toggled(chosen, id))}
        />
      ) : (
        <p className="text-ink-3 text-small">
          {!roster ? '正在读取学生名册…' : roster.length === 0 ? '该班级暂无在册学生' : '没有匹配的学生'}
        </p>
      )}
    </>
  );
}
