/*
 * Lists the active members of a circle and lets its owner and admins invite, change roles, remove
 * people and decide on applications. One dialog is open at a time, tracked by name, and the role
 * and remove dialogs also need the member picked from a row's menu. Every write ends in onChanged,
 * so the lists are renewed from the reloaded circle and not patched here.
 */
import { Ellipsis } from 'lucide-react';
import { useDeferredValue, useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { Menu, MenuItem, MenuLine } from '#core/kit/Menu.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { useDialogs } from '#core/kit/use-dialogs.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { toastError, toastSuccess } from '#core/toasts.tsx';
import { decideCircleApplication } from '../../../client/circle-api.ts';
import type { CircleMember, SchoolCircle } from '../../../contract/circles.ts';
import { shownRole } from '../../../model/circle-membership.ts';
import { InviteDialog } from './InviteDialog.tsx';
import { MemberRow, RoleBadge } from './MemberRow.tsx';
import { RemoveDialog } from './RemoveDialog.tsx';
import { RoleDialog } from './RoleDialog.tsx';

/** As many as are in sight: the page opens with them, and the rest of a large circle follows. */
const FIRST = 20;

export function MembersPanel({
  circle,
  members,
  onChanged,
}: {
  circle: SchoolCircle;
  members: CircleMember[];
  onChanged: () => Promise<unknown>;
}) {
  // An entry in openings is falsy until its dialog has first been shown, so unused dialogs are not
  // mounted. Its value also serves as the key: when it changes, the dialog mounts anew with clean
  // inputs. The open name is separate, so a closing dialog stays mounted.
  const { open, openings, show, close } = useDialogs<'invite' | 'role' | 'remove'>();
  // Not cleared on closing, so the dialog still has a name to show while it goes away.
  const [chosen, setChosen] = useState<CircleMember>();
  // The first render draws 20 rows at most, and React then renders the whole list at lower
  // priority. With 300 members that is 20 rows, then 300, while the heading says 300 from the
  // start because it counts members, not drawn.
  const drawn = useDeferredValue(members, members.slice(0, FIRST));
  // Decides on the add button, the applications and the row menus together. The creator's row has
  // no menu even then, so her role and membership cannot be changed from here.
  const mayManage = circle.myRole === 'OWNER' || circle.myRole === 'ADMIN';
  const dialog = { circleId: circle.id, onClose: close, onChanged };

  // Returns a click handler for one member. Both state updates fall in the same event, so React
  // renders them together and the dialog does not open with the member picked before.
  const showFor = (name: 'role' | 'remove', member: CircleMember) => () => {
    setChosen(member);
    show(name);
  };

  return (
    <Sheet>
      <SheetHead title="成员与部门" count={`${members.length} 人`}>
        {mayManage && (
          <Button variant="secondary" size="sm" onClick={() => show('invite')}>
            添加成员
          </Button>
        )}
      </SheetHead>
      {mayManage && circle.applications.length > 0 && <Applications circle={circle} onChanged={onChanged} />}
      {members.length === 0 && <SheetPart className="text-ink-3">暂无成员</SheetPart>}
      <ul className="max-h-120 overflow-y-auto">
        {drawn.map((member) => (
          <MemberRow key={member.userId} member={member}>
            <RoleBadge role={shownRole(member, circle.creatorId)} />
            {mayManage && member.userId !== circle.creatorId && (
              <Menu
                trigger={
                  <IconButton size="icon-sm" label={`管理 ${member.displayName}`}>
                    <Ellipsis />
                  </IconButton>
                }
              >
                <MenuItem onClick={showFor('role', member)}>修改角色</MenuItem>
                <MenuLine />
                <MenuItem danger onClick={showFor('remove', member)}>
                  移除成员
                </MenuItem>
              </Menu>
            )}
          </MemberRow>
        ))}
      </ul>
      {openings.invite && <InviteDialog key={openings.invite} open={open === 'invite'} {...dialog} />}
      {openings.role && chosen && (
        <RoleDialog key={`role ${openings.role}`} open={open === 'role'} member={chosen} {...dialog} />
      )}
      {openings.remove && chosen && (
        <RemoveDialog key={`remove ${openings.remove}`} open={open === 'remove'} member={chosen} {...dialog} />
      )}
    </Sheet>
  );
}

/**
 * The parent draws this only for managers and only when somebody is waiting, so there is no empty
 * state here.
 */
function Applications({ circle, onChanged }: { circle: SchoolCircle; onChanged: () => Promise<unknown> }) {
  return (
    <section className="bg-warn-soft" aria-label="待审批申请">
      <h3 className="border-line border-t px-5 py-2 font-semibold text-small text-warn max-md:px-4">
        待审批申请 {circle.applications.length}
      </h3>
      <ul>
        {circle.applications.map((applicant) => (
          <Applicant key={applicant.userId} circleId={circle.id} applicant={applicant} onChanged={onChanged} />
        ))}
      </ul>
    </section>
  );
}

/**
 * Each applicant has a saving state of her own, so deciding on one does not lock the buttons of
 * the others.
 */
function Applicant({
  circleId,
  applicant,
  onChanged,
}: {
  circleId: string;
  applicant: SchoolCircle['applications'][number];
  onChanged: () => Promise<unknown>;
}) {
  const { userId, displayName } = applicant;
  const { isSaving, save } = useSaving({ say: toastError });
  // Shared by both buttons: while one decision is on its way, neither accept nor reject can be
  // pressed.
  const action = { once: true, size: 'sm', disabled: isSaving } as const;

  const decide = (approve: boolean) =>
    save(async () => {
      // A failure here skips the success toast and the refetch, so the applicant stays in the list
      // and can be decided on again.
      await decideCircleApplication(circleId, userId, approve);
      toastSuccess(approve ? '已通过申请' : '已拒绝申请');
      // Awaited inside save, so the buttons stay disabled until the reloaded circle is in.
      await onChanged();
    }, '操作失败');

  return (
    <MemberRow member={applicant}>
      <Button {...action} variant="secondary" aria-label={`拒绝 ${displayName}`} onClick={() => decide(false)}>
        拒绝
      </Button>
      <Button {...action} aria-label={`通过 ${displayName}`} onClick={() => decide(true)}>
        通过
      </Button>
    </MemberRow>
  );
}
