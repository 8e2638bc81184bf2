/*
 * Shows the class positions of a student and lets them be edited in a popover, where each addition
 * or removal is saved at once. A name, typed or picked from the suggestions, is checked first,
 * then shown as a draft and sent as part of the whole new list. If the save fails, the draft goes
 * back to the stored list and a message appears. The stored list remains the caller's: as soon as
 * a new one arrives, it replaces the draft.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { EnteredName } from '#core/kit/EnteredName.tsx';
import { Popover } from '#core/kit/Popover.tsx';
import { useSelectedClassId } from '#core/request/request-context.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';
import { useSubjectNames } from '#shell/subjects/use-subject-names.ts';
import type { CockpitStudentRow } from '../../../contract/roster-overview.ts';
import { LONGEST_TAG, MOST_TAGS } from '../../../contract.ts';
import {
  defaultClassPositions,
  mergeClassPositions,
  subjectRepresentativeSuggestions,
} from '../../../model/class-positions.ts';
import { NameInput, NameSuggestions } from '../../../parts/EnteredNames.tsx';
import { hasName } from '../../../parts/entered-name.ts';
import { ClassPositionChips } from './TagChips.tsx';
import { ValueButton } from './ValueButton.tsx';

type PositionHolder = Pick<CockpitStudentRow, 'studentId' | 'fullName' | 'classPositions' | 'membershipVersion'>;

/**
 * Takes the whole list, not the difference, together with the membership version it is based on.
 * It has to reject on failure, or the draft would not be taken back.
 */
type SavePositions = (studentId: string, membershipVersion: number, positions: string[]) => Promise<void>;

interface EditorProps {
  student: PositionHolder;
  onSave: SavePositions;
}

export function ClassPositionsEditor({ editable, ...props }: EditorProps & { editable: boolean }) {
  const { fullName, classPositions } = props.student;
  if (!editable) return <ClassPositionChips positions={classPositions} showAll />;
  const isEmpty = classPositions.length === 0;
  return (
    <Popover
      label="班级职务"
      className="w-80"
      trigger={
        <ValueButton aria-label={`编辑${fullName}的班级职务`} title={isEmpty ? '添加班级职务' : '编辑班级职务'}>
          {isEmpty ? <NoPositions /> : <ClassPositionChips positions={classPositions} showAll />}
        </ValueButton>
      }
    >
      {(close) => <PositionsCard {...props} onClose={close} />}
    </Popover>
  );
}

/** In a table the offer shows only in the row under the pointer: fifty of them would drown the offices. */
function NoPositions() {
  // CSS makes the choice: in a table row without pointer or focus the dash shows, otherwise the
  // offer. Outside a table neither variant matches, so the offer stays visible.
  return (
    <>
      <span className="in-[tr:not(:hover,:focus-within)]:hidden text-ink-3">添加职务</span>
      <span aria-hidden="true" className="hidden in-[tr:not(:hover,:focus-within)]:inline">
        —
      </span>
    </>
  );
}

function PositionsCard({ student, onSave, onClose }: EditorProps & { onClose: () => void }) {
  const saved = student.classPositions;
  // What is chosen shows before it is saved, but never in place of what somebody else has saved meanwhile.
  const [draft, setDraft] = useState({ of: saved, positions: saved });
  // Compares the arrays by identity. A draft made from list A shows as long as the student still
  // carries A; once another array arrives, `draft.of` no longer matches and the new list shows,
  // without an effect to reset anything.
  const positions = draft.of === saved ? draft.positions : saved;
  const { isSaving, message, setMessage, save } = useSaving();
  const { session } = useSession();
  const { value: ownPositions } = usePreference(session && sessionOwnerId(session), 'personal.classPositions');
  const ofSubjects = subjectRepresentativeSuggestions(useSubjectNames(useSelectedClassId() ?? ''));
  // Names that are also subject suggestions are left out, so that none is offered in both lists.
  const common = mergeClassPositions(defaultClassPositions, ownPositions).filter((name) => !ofSubjects.includes(name));
  // Goes by the positions shown, draft included, so a suggestion disappears as soon as it is
  // picked.
  const notYetHeld = (names: readonly string[]) => names.filter((name) => !positions.includes(name));

  async function savePositions(next: string[]) {
    // Set before sending, so the change is visible while the save is under way.
    setDraft({ of: saved, positions: next });
    const send = () =>
      onSave(student.studentId, student.membershipVersion, next).catch((error) => {
        // Goes back to the list this save began with. If a newer one has arrived meanwhile, this
        // draft doesn't match it and the newer list stays.
        setDraft({ of: saved, positions: saved });
        // Thrown on so that `save` learns of the failure and can show the message.
        throw error;
      });
    await save(send, '班级职务保存失败，请稍后重试。');
  }

  // The result tells the input whether the name was accepted, not whether it was saved: true comes
  // back while the save is still running.
  function add(name: string) {
    // One save at a time: a second one would go out with the membership version from before the
    // first was answered.
    if (isSaving) return false;
    const refusal = refusalOf(positions, name);
    // An accepted name gives an empty text, which also clears the message of an earlier refusal.
    setMessage(refusal);
    if (!refusal) void savePositions([...positions, name]);
    return !refusal;
  }

  return (
    <div className="flex flex-col gap-3">
      <div>
        <h3 className="font-semibold text-ink text-small">班级职务</h3>
        <p className="text-note">{student.fullName} · 最多 12 项，科代表可从学科列表选择</p>
      </div>
      <div className="flex flex-wrap gap-1.5">
        {positions.map((position) => (
          <EnteredName
            key={position}
            name={position}
            disabled={isSaving}
            onRemove={() => savePositions(positions.filter((held) => held !== position))}
          />
        ))}
        {positions.length === 0 && <p className="text-ink-3 text-small">尚未设置班级职务</p>}
      </div>
      <NameInput placeholder="输入职务，如：数学科代表" isFull={positions.length >= MOST_TAGS} onAdd={add} />
      <NameSuggestions caption="常用职务" groupName="常用班级职务" names={notYetHeld(common)} onAdd={add} />
      <NameSuggestions caption="学科科代表" groupName="学科科代表" names={notYetHeld(ofSubjects)} onAdd={add} />
      {message && (
        <p role="alert" className="text-bad text-note">
          {message}
        </p>
      )}
      <footer className="flex items-center justify-between gap-2">
        <span className="text-ink-3 text-note">点击职务标签即可保存</span>
        <Button variant="secondary" size="sm" disabled={isSaving} onClick={onClose}>
          关闭
        </Button>
      </footer>
    </div>
  );
}

/**
 * Gives the first reason that applies, or an empty string if the name may be added. With a full
 * list, even a name already held is refused for the number. The limits in the texts are written
 * out, so they have to be changed together with `LONGEST_TAG` and `MOST_TAGS`.
 */
function refusalOf(positions: readonly string[], name: string): string {
  // A name of exactly `LONGEST_TAG` still passes.
  if (name.length > LONGEST_TAG) return '职务名称不超过 20 个字符。';
  if (positions.length >= MOST_TAGS) return '最多保留 12 个班级职务。';
  return hasName(positions, name) ? '该班级职务已存在。' : '';
}
