/*
 * Shows the selected follow-up in a side panel and lets the teacher act on it. The item comes from
 * outside, while useFollowupChanges holds the draft that decides which form is open, and the parts
 * below only read that draft and call its functions. Notes and moves are written in the footer,
 * the students are changed in the body, and isBusy of the shared followups blocks the buttons of
 * both while something is being saved. After a successful move the caller is told through onMoved.
 */
import { Lock } from 'lucide-react';
import { Link } from 'react-router';
import { demoQuerySuffix } from '#core/guest/guest-preview.ts';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Field } from '#core/kit/Field.tsx';
import { LimitedTextarea } from '#core/kit/LimitedField.tsx';
import { SidePanel, SidePanelPart } from '#core/kit/SidePanel.tsx';
import { Tag } from '#core/kit/StatusBadge.tsx';
import { messageOf } from '#core/request/errors.ts';
import { useClassRoster } from '#roster/parts/use-class-roster.ts';
import { LONGEST_FOLLOWUP_TEXT, type StudentFollowup } from '../../contract/followups.ts';
import { dottedDate, followupDueLabel, isFollowupOverdue, transitionOf } from '../../model/followups.ts';
import { FollowupBadge, NameBadge } from './badges.tsx';
import { FollowupTimeline } from './FollowupTimeline.tsx';
import { PanelMessage } from './PanelMessage.tsx';
import { StudentToggles } from './StudentToggles.tsx';
import { type FollowupChanges, useFollowupChanges } from './use-followup-changes.ts';
import type { Followups } from './use-followups.ts';

/** One follow-up: whom it is about, what comes next, what was done, and the ways to go on. */
export function FollowupPanel({
  item,
  isNothingFound,
  open,
  today,
  followups,
  focusOn,
  onClose,
  onMoved,
}: {
  /**
   * Undefined when the list shown is empty, and also when a link asks for a student about whom
   * nothing is listed.
   */
  item: StudentFollowup | undefined;
  /** Of the student whom a link asks for. */
  isNothingFound: boolean;
  open: boolean;
  today: string;
  followups: Followups;
  /**
   * A number that grows with each press leading here, or null before the first. The panel without
   * an item is given null whatever the number.
   */
  focusOn: number | null;
  onClose: () => void;
  /**
   * Called only after a move that went through. The page then puts the panel back to what is usual
   * for the screen size.
   */
  onMoved: () => void;
}) {
  // Called before the early return below, and with an undefined item too, because React needs the
  // same hooks in the same order on each render.
  const changes = useFollowupChanges(item, followups);
  // Three cases: undefined while closed, even with an item at hand; the item's id while open; and
  // 'nothing' while open without an item. An open empty panel thus differs from a closed one.
  const about = open ? (item?.id ?? 'nothing') : undefined;
  if (!item) {
    return (
      <SidePanel
        about={about}
        focusOn={null}
        onClose={onClose}
        title={isNothingFound ? '没有找到这名学生的事项' : '选择一件事项查看详情'}
        description="从左侧行动队列选择事项，查看学生上下文、下一步和追加式跟进记录。"
      />
    );
  }
  // Without canEdit the footer is false and the button for the students is left out, so the item
  // can only be read. That button also needs the status IN_PROGRESS, and it gives way to the
  // editor while isChoosing is set.
  return (
    <SidePanel
      about={about}
      focusOn={focusOn}
      onClose={onClose}
      title="事项详情"
      footer={item.canEdit && <Actions item={item} changes={changes} followups={followups} onMoved={onMoved} />}
    >
      <AboutWhom item={item} />
      {changes.draft.isChoosing ? (
        <StudentsEditor changes={changes} followups={followups} />
      ) : (
        item.canEdit &&
        item.status === 'IN_PROGRESS' && (
          <Button
            variant="secondary"
            size="sm"
            disabled={followups.isBusy}
            onClick={() => changes.chooseStudents(true)}
            className="mb-4"
          >
            调整关联学生
          </Button>
        )
      )}
      <NextStep item={item} today={today} />
      <FollowupTimeline classId={followups.classId} followupId={item.id} />
    </SidePanel>
  );
}

/**
 * The id is encoded so that it stays one segment of the path: "a/b" becomes "a%2Fb". The suffix is
 * joined on as it is, so a question mark has to come with it.
 */
const profileOf = (studentId: string) => `/class/roster/${encodeURIComponent(studentId)}${demoQuerySuffix()}`;

/**
 * From two students on, each gets a link of their own; with one, the link in the head is the only
 * one. An empty student number gets the fallback text as well as a missing one, because of the ||
 * operator.
 */
function AboutWhom({ item }: { item: StudentFollowup }) {
  return (
    <>
      <div className="flex items-center gap-3 pb-3">
        <NameBadge name={item.fullName} className="size-11 text-lead" />
        <div className="min-w-0 flex-1">
          <p className="font-semibold text-dialog text-ink">{item.fullName}</p>
          <p className="text-note">{item.studentNo || '暂无学号'}</p>
        </div>
        <Link to={profileOf(item.studentId)} className="text-primary text-small">
          查看学生档案
        </Link>
      </div>
      <div className="flex flex-wrap items-center gap-1.5 pb-4">
        <Tag>班级事项</Tag>
        {item.tag && <Tag>{item.tag}</Tag>}
        <FollowupBadge status={item.status} />
        <span className="flex items-center gap-1 text-ink-3 text-note">
          {item.sharedWithClass ? (
            '同班教师可见'
          ) : (
            <>
              <Lock className="size-3.5" />
              仅创建者可见
            </>
          )}
        </span>
      </div>
      {item.students.length > 1 && (
        <section aria-label="关联学生" className="flex flex-wrap gap-x-3 gap-y-1 pb-4 text-small">
          <span className="text-ink-3">关联学生</span>
          {item.students.map(({ studentId, fullName }) => (
            <Link key={studentId} to={profileOf(studentId)} className="text-primary">
              {fullName}
            </Link>
          ))}
        </section>
      )}
    </>
  );
}

function NextStep({ item, today }: { item: StudentFollowup; today: string }) {
  // Worked out once, since the band, the heading and the due line must change colour together.
  const isOverdue = isFollowupOverdue(item, today);
  // The negative margin with equal padding lets the warning colour run wider than the text, which
  // keeps its place. In the due line, filter(Boolean) drops a missing date before the join, so a
  // label without a date stands alone and no separator is left hanging.
  return (
    <section
      aria-label="下一步"
      className={classNames('-mx-5 border-line border-t px-5 py-4', isOverdue && 'bg-warn-soft')}
    >
      <h3 className={classNames('text-note', isOverdue ? 'text-warn' : 'text-ink-3')}>下一步</h3>
      <p className="mt-1 whitespace-pre-wrap break-words text-ink text-lead">{item.description}</p>
      <p className={classNames('mt-2 text-small', isOverdue && 'text-warn')}>
        {[followupDueLabel(item, today), item.dueDate && dottedDate(item.dueDate)].filter(Boolean).join(' · ')}
      </p>
      <p className="text-ink-3 text-note">{item.remindOnDue ? '到期提醒开启' : '到期提醒关闭'}</p>
    </section>
  );
}

/**
 * Mounted only while isChoosing is set, so the roster hook does not run for a panel that is merely
 * read. Toggling changes the draft alone; nothing is stored before saveStudents.
 */
function StudentsEditor({ changes, followups }: { changes: FollowupChanges; followups: Followups }) {
  const { studentIds: chosen, chooseStudents, toggleStudent, saveStudents } = changes;
  const { classId, isBusy } = followups;
  const roster = useClassRoster(classId, true);
  // The error is checked before the data: a roster that fails to reload hides the list even if an
  // older one is at hand, and saving is blocked with it. Saving is also blocked with no student
  // chosen, so a follow-up cannot lose its last one here.
  return (
    <SidePanelPart title="调整关联学生">
      <p className="mb-2 text-ink-3 text-note">移除后仅保留审计；新增不回填此前历史</p>
      {roster.isError ? (
        <p role="alert" className="text-bad text-small">
          ⚠ {messageOf(roster.error, '暂时无法读取学生名册。')}
        </p>
      ) : roster.data ? (
        <StudentToggles students={roster.data} chosen={chosen} disabled={isBusy} onToggle={toggleStudent} />
      ) : (
        <p className="text-ink-3 text-small">正在读取学生名册…</p>
      )}
      <div className="mt-3 flex justify-end gap-2">
        <Button variant="secondary" size="sm" disabled={isBusy} onClick={() => chooseStudents(false)}>
          取消
        </Button>
        <Button
          size="sm"
          loading={isBusy}
          loadingText="正在保存…"
          disabled={chosen.length === 0 || roster.isError}
          onClick={saveStudents}
        >
          保存关联学生
        </Button>
      </div>
    </SidePanelPart>
  );
}

/** The steps offered, and above them the form of the one chosen. */
function Actions({
  item,
  changes,
  followups: { isBusy, message },
  onMoved,
}: {
  item: StudentFollowup;
  changes: FollowupChanges;
  followups: Followups;
  onMoved: () => void;
}) {
  // draft.form is null, 'note' or 'move', and picks both the field and the buttons. At most one
  // form is open, and both write to the same draft.text.
  const { draft, change, openForm, saveNote, move } = changes;
  const { targetStatus, label, summaryName } = transitionOf(item);
  // A move that leads to IN_PROGRESS starts from an item that is closed. It offers a new due date,
  // and progress cannot be noted before the move is done.
  const isReopening = targetStatus === 'IN_PROGRESS';
  // One element for both forms, but placed in a different Field for each. Going from note to move
  // therefore mounts a new textarea, and autoFocus works again; the text survives because it lives
  // in the draft.
  const text = (
    <LimitedTextarea
      data-unwatched
      rows={draft.form === 'note' ? 4 : 3}
      maxLength={LONGEST_FOLLOWUP_TEXT}
      placeholder={draft.form === 'note' ? '写下本次沟通、观察或下一步约定。' : `${summaryName}将写入事件账本。`}
      value={draft.text}
      onValueChange={(value) => change({ text: value })}
      autoFocus
    />
  );
  // Text of nothing but spaces counts as empty and keeps the confirming button disabled. onMoved
  // waits for move and is skipped when its result is falsy, so a move that did not succeed leaves
  // the panel as it is.
  return (
    <div className="flex flex-1 flex-col gap-3">
      {draft.form === 'note' && (
        <Field label="记录本次进展" hint={`1–${LONGEST_FOLLOWUP_TEXT} 字`} required>
          {text}
        </Field>
      )}
      {draft.form === 'move' && (
        <Field label={`填写${summaryName}`} required>
          {text}
        </Field>
      )}
      {draft.form === 'move' && isReopening && (
        <Field label="新的截止日期（可选）">
          <DateInput clearable value={draft.dueDate} onChange={(dueDate) => change({ dueDate })} />
        </Field>
      )}
      {draft.form === null && <p className="text-ink-3 text-note max-md:hidden">事件只追加，不覆盖历史记录</p>}
      <PanelMessage message={message} />
      <div className="flex justify-end gap-2">
        {draft.form !== 'move' && (
          <Button variant="secondary" disabled={isBusy} onClick={() => openForm('move')} className="mr-auto">
            {label}
          </Button>
        )}
        {draft.form === null ? (
          !isReopening && (
            <Button variant="secondary" disabled={isBusy} onClick={() => openForm('note')}>
              记录进展
            </Button>
          )
        ) : (
          <Button variant="secondary" disabled={isBusy} onClick={() => openForm(null)}>
            取消
          </Button>
        )}
        {draft.form === 'note' && (
          <Button loading={isBusy} loadingText="正在保存…" disabled={!draft.text.trim()} onClick={saveNote}>
            保存进展
          </Button>
        )}
        {draft.form === 'move' && (
          <Button
            loading={isBusy}
            loadingText="正在提交…"
            disabled={!draft.text.trim()}
            onClick={async () => (await move()) && onMoved()}
          >
            确认{label}
          </Button>
        )}
      </div>
    </div>
  );
}
