/*
 * Asks for a teacher's email and a role, then sends an invitation to the circle. Both inputs are
 * local state, and the request goes through the shared write hook, which gets the callbacks for
 * closing and refreshing and reports when it is busy.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { inviteToCircle } from '../../../client/circle-api.ts';
import type { CircleRoleCode } from '../../../contract/circles.ts';
import { RoleSelect } from './RoleSelect.tsx';
import { type CircleDialogProps, useCircleWrite } from './use-circle-write.ts';

export function InviteDialog({ circleId, open, onClose, onChanged }: CircleDialogProps) {
  const [email, setEmail] = useState('');
  // Teacher is the preset, so a higher role has to be chosen on purpose.
  const [roleCode, setRoleCode] = useState<CircleRoleCode>('organization_teacher');
  const { isBusy, write } = useCircleWrite({ onClose, onChanged });
  // Trimmed once and used for the button, the guard and the request alike. Typing only spaces
  // gives an empty address and keeps the button disabled.
  const address = email.trim();

  function invite() {
    // The form's submit handler checks for itself and does not rely on the disabled button.
    if (!address) return;
    void write(() => inviteToCircle(circleId, address, roleCode), { done: '邀请已发送', failed: '邀请失败' });
  }

  return (
    <Dialog
      open={open}
      title="邀请教师"
      busy={isBusy}
      onClose={onClose}
      onSubmit={invite}
      cancellable
      footer={
        <Button type="submit" disabled={!address} loading={isBusy} loadingText="发送中…">
          发送邀请
        </Button>
      }
    >
      <div className="grid gap-3">
        <Field label="教师邮箱">
          <TextInput
            type="email"
            placeholder="请输入教师邮箱"
            value={email}
            onChange={(event) => setEmail(event.target.value)}
          />
        </Field>
        <RoleSelect value={roleCode} onChange={setRoleCode} />
      </div>
    </Dialog>
  );
}
