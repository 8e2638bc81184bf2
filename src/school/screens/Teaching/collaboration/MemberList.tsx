/*
 * Lists the people of a class with the actions open on each of them. Editing is passed up through
 * `onEdit`, while removal and handing over the class run here through the shared `write`, which
 * says the result and reads the class again. The buttons follow each member's own allowed actions,
 * whereas the heading follows those of the class. `MemberBadge` is shared with the panel on the
 * reader's own place, so a person looks the same in both.
 */
import { Button } from '#core/kit/Button.tsx';
import { ConfirmButton } from '#core/kit/ConfirmButton.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { removeCollaborationMember, transferClassOwner } from '../../../client/teacher-collaboration.ts';
import type { CollaborationMember } from '../../../contract/collaboration.ts';
import type { SchoolCatalog } from '../../../contract.ts';
import { collaborationState, dutyLabels, removalNotice } from '../../../model/collaboration.ts';
import type { Collaboration } from './use-collaboration.ts';

/** The one in charge is called so; of everybody else it says whether she works here now. */
export function MemberBadge({ member: { role, status } }: { member: CollaborationMember }) {
  // The tone follows the status even for the one in charge; her role replaces the label alone.
  const { label, tone } = collaborationState(status);
  return <StatusBadge tone={tone}>{role === 'OWNER' ? '负责人' : label}</StatusBadge>;
}

export function MemberList({
  collaboration,
  subjects,
  onEdit,
}: {
  collaboration: Collaboration;
  subjects: SchoolCatalog['subjects'];
  onEdit: (member: CollaborationMember) => void;
}) {
  const { classId, context, isSaving, isReading, write } = collaboration;
  // A member may carry a subject that isn't in the list passed in, for instance while that list is
  // empty. The line then shows a general word in place of the id.
  const subjectName = (id: string) => subjects.find((subject) => subject.id === id)?.name ?? '指定学科';

  async function remove(member: CollaborationMember) {
    // Asks nothing itself, as `ConfirmButton` has done so before calling it. The wait matters for
    // the scroll below, which should come after the write has ended and not while it runs.
    await write(() => removeCollaborationMember(classId, member), {
      // A function rather than a fixed text, because only the reply tells what access the removed
      // person still has.
      done: ({ accessLeft }) => removalNotice(member.displayName, accessLeft),
      failed: '成员移除失败，请稍后重试',
    });
    window.scrollTo({ top: 0 }); // what still opens the class to her stands there, on a phone far above
  }

  function handOn(member: CollaborationMember) {
    const question = `确定将 ${member.displayName} 设为班级负责人吗？原负责人将保留班主任协作职责。`;
    // Unlike removal, this starts from a plain button, so the question has to be asked here. A
    // refusal leaves before `write` and changes nothing.
    if (!window.confirm(question)) return;
    const texts = { done: '班级负责人已转交。', failed: '负责人转交失败，请稍后重试' };
    // `handOn` doesn't wait, since nothing follows the write; its outcome shows in the notice or
    // error and in the list once it is read again.
    void write(() => transferClassOwner(classId, member), texts);
  }

  return (
    <Sheet>
      <SheetHead
        title="协作成员"
        description={
          context.allowedActions.includes('MANAGE_MEMBERS') ? '可直接调整职责或移除成员。' : '当前身份为只读协作成员。'
        }
      />
      <ul className="divide-y divide-line border-line border-t">
        {context.members.map((member) => {
          // Kept whole as well as taken apart: the actions below pass the full member on, not just
          // the id.
          const { id, displayName, duty, subjectId, email, role } = member;
          // Both conditions must hold. Someone whose status isn't ACTIVE gets no buttons, even if
          // EDIT is among her allowed actions; an active one gets only those listed.
          const may = (action: string) => member.status === 'ACTIVE' && member.allowedActions.includes(action);
          return (
            <li key={id} className="flex flex-wrap items-center gap-x-3 gap-y-2 px-5 py-3 max-md:px-4">
              <div className="min-w-0 flex-1 basis-52">
                <p className="font-semibold text-ink wrap-anywhere">{displayName}</p>
                <p className="text-note wrap-anywhere">
                  {[dutyLabels[duty], subjectId && subjectName(subjectId), email].filter(Boolean).join(' · ')}
                </p>
              </div>
              <MemberBadge member={member} />
              <div className="flex flex-wrap gap-2 empty:hidden">
                {may('EDIT') && (
                  <Button
                    variant="secondary"
                    size="sm"
                    aria-label={`调整 ${displayName}`}
                    onClick={() => onEdit(member)}
                  >
                    调整
                  </Button>
                )}
                {may('TRANSFER_OWNER') && role !== 'OWNER' && (
                  <Button
                    variant="secondary"
                    size="sm"
                    disabled={isSaving}
                    paused={isReading}
                    onClick={() => handOn(member)}
                  >
                    设为负责人
                  </Button>
                )}
                {may('REMOVE') && (
                  <ConfirmButton
                    variant="danger"
                    size="sm"
                    aria-label={`移除 ${displayName}`}
                    confirmText="确认移除成员？"
                    disabled={isSaving}
                    paused={isReading}
                    onConfirm={() => remove(member)}
                  >
                    移除
                  </ConfirmButton>
                )}
              </div>
            </li>
          );
        })}
      </ul>
    </Sheet>
  );
}
