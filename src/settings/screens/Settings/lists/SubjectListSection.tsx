/*
 * Shows the subjects as removable names, with one dialog for adding a subject and another to
 * confirm removing one that is in use. The useSubjectList hook does the reading, the changes and
 * the rights, and holds the refusal message and the used subject; this component keeps the typed
 * draft and the saved mark. Changes go through `follow`, which waits for their outcome and closes
 * the dialogs on success. A refusal appears in the add dialog while that is open, and otherwise on
 * the page unless the other dialog is showing.
 */
import { useState } from 'react';
import type { Subject } from '#core/classes/subject-catalogue.ts';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { EnteredName } from '#core/kit/EnteredName.tsx';
import { Field } from '#core/kit/Field.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { Loaded } from '#core/request/load.tsx';
import { SettingsSection } from '../SettingsSection.tsx';
import { Waiting } from './EntryListSection.tsx';
import type { ListSectionProps } from './preference-lists.tsx';
import { useSubjectList } from './use-subject-list.ts';

export function SubjectListSection({ id, ownerId }: ListSectionProps) {
  const list = useSubjectList(ownerId);
  // Null means that the dialog is closed, while '' means open with an empty field; a plain truth
  // test would mix up the two.
  const [draft, setDraft] = useState<string | null>(null);
  const [isSaved, setSaved] = useState(false);

  // Takes a change that is already under way and expects false, not a rejection, when it did not
  // go through.
  async function follow(change: Promise<boolean>) {
    // Removes the mark of an earlier success, so that it does not stand beside a change that is
    // still running or is then refused.
    setSaved(false);
    const isDone = await change;
    setSaved(isDone);
    // Draft and dialog stay as they are, so the typed name can be corrected and sent again.
    if (!isDone) return;
    setDraft(null);
    // The same call that closes the confirming dialog on cancel; here it puts that dialog away
    // after the second press has done its work.
    list.keepUsed();
  }

  function closeDialog() {
    setDraft(null);
    // With the draft gone the refusal would move from the dialog to the page, so it is dropped as
    // well.
    list.forgetMessage();
  }

  // Built once for both places, the add dialog and the page; the condition on the page keeps it
  // from being shown twice.
  const refusal = list.message ? (
    <p role="alert" className="mt-2 text-bad text-small">
      {list.message}
    </p>
  ) : null;

  return (
    <SettingsSection
      id={id}
      title="学科"
      description="管理个人或组织学科列表，影响课程表等可用学科选项。"
      actions={
        <>
          <p role="status" className="text-good text-small empty:hidden max-md:order-last">
            {isSaved ? '已保存' : ''}
          </p>
          {list.canEdit ? (
            <Button
              variant="secondary"
              size="sm"
              disabled={!list.load.data || list.isSaving}
              onClick={() => {
                // A message left by a refused removal would otherwise greet the user inside the
                // freshly opened add dialog.
                list.forgetMessage();
                setDraft('');
              }}
            >
              添加学科
            </Button>
          ) : null}
        </>
      }
    >
      {list.isSchool && !list.canEdit ? <p className="mb-2 text-note">组织学科列表由组织管理员维护。</p> : null}
      <Loaded
        load={list.load}
        name="学科列表"
        compact
        skeleton={<Waiting>加载中…</Waiting>}
        empty={<p className="text-ink-3 text-small">暂无学科。</p>}
      >
        {(subjects) => (
          <ul className="flex flex-wrap gap-1.5">
            {subjects.map((subject) => (
              <li key={subject.code} className="max-w-full">
                <EnteredName
                  name={subject.name}
                  note={subject.shortName ? `（${subject.shortName}）` : null}
                  removeLabel={`删除学科 ${subject.name}`}
                  disabled={list.isSaving}
                  onRemove={list.canRemove(subject) ? () => follow(list.remove(subject)) : undefined}
                />
              </li>
            ))}
          </ul>
        )}
      </Loaded>
      {draft === null && !list.used.isOpen ? refusal : null}
      <UsedSubjectDialog list={list} onRemove={(subject) => follow(list.remove(subject, true))} />
      <Dialog
        open={draft !== null}
        width="sm"
        title="添加学科"
        description="添加后可在课程表等学科选项中使用。"
        busy={list.isSaving}
        onClose={closeDialog}
        onSubmit={() => draft?.trim() && follow(list.add(draft))}
        cancellable
        footer={
          <Button type="submit" loading={list.isSaving} disabled={!draft?.trim()}>
            确认添加
          </Button>
        }
      >
        <Field label="学科名称">
          <TextInput value={draft ?? ''} placeholder="如：班会" onChange={({ target }) => setDraft(target.value)} />
        </Field>
        {refusal}
      </Dialog>
    </SettingsSection>
  );
}

/** A subject that somebody has a duty for goes with a second press alone. */
function UsedSubjectDialog({
  list,
  onRemove,
}: {
  /**
   * Taken from the hook's own return type, so the two cannot drift apart.
   */
  list: ReturnType<typeof useSubjectList>;
  /**
   * Called on confirmation; the parent then repeats the removal with `true` as second argument,
   * which the first press leaves out.
   */
  onRemove: (subject: Subject) => void;
}) {
  const { isSaving, keepUsed } = list;
  // The subject may be missing while the dialog is closed, hence the optional reads in the title,
  // the description and the button.
  const { subject: used, isOpen } = list.used;
  return (
    <Dialog
      open={isOpen}
      width="sm"
      title={`删除学科「${used?.subject.name ?? ''}」？`}
      description={used?.why}
      busy={isSaving}
      onClose={keepUsed}
      cancellable
      footer={
        <Button variant="danger" loading={isSaving} onClick={() => used && onRemove(used.subject)}>
          仍然删除
        </Button>
      }
    >
      {null}
    </Dialog>
  );
}
