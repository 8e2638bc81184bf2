/*
 * Shows a dialog that gives one circle member another role. The choice lives in local state and
 * RoleSelect changes it. Submitting sends it through useCircleWrite, which on success toasts,
 * closes the dialog and then calls onChanged.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { setCircleMemberRole } from '../../../client/circle-api.ts';
import { type CircleMember, circleRoleCodes } from '../../../contract/circles.ts';
import { RoleSelect } from './RoleSelect.tsx';
import { type CircleDialogProps, useCircleWrite } from './use-circle-write.ts';

export function RoleDialog({ circleId, member, open, ...rest }: CircleDialogProps & { member: CircleMember }) {
  // A stored code that circleRoleCodes lacks becomes organization_teacher, so the select starts on
  // a known option.
  const present = circleRoleCodes.find((code) => code === member.roleCode) ?? 'organization_teacher';
  // The starting value counts at mounting only; a later change of member.roleCode does not move
  // the choice.
  const [roleCode, setRoleCode] = useState(present);
  const { isBusy, write } = useCircleWrite(rest);
  const save = () =>
    void write(() => setCircleMemberRole(circleId, member.userId, roleCode), {
      done: '角色已更新',
      failed: '角色修改失败',
    });
  return (
    <Dialog
      open={open}
      width="sm"
      title="修改成员角色"
      description={`为 ${member.displayName} 设置新角色`}
      busy={isBusy}
      onClose={rest.onClose}
      onSubmit={save}
      cancellable
      footer={
        <Button type="submit" loading={isBusy}>
          保存
        </Button>
      }
    >
      <RoleSelect value={roleCode} onChange={setRoleCode} />
    </Dialog>
  );
}
