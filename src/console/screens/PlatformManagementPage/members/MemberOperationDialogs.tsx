import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { removeConsoleMember, saveConsoleMember } from '../../../client/console-management.ts';
import { CONSOLE_ROLE_LABELS, CONSOLE_ROLES, type ConsoleRole } from '../../../contract/access.ts';
import type { ConsoleMember } from '../../../contract/management.ts';
import { PlatformReauthDialog } from '../../../parts/PlatformReauthDialog.tsx';
import { contactOf } from './MemberSummary.tsx';

export interface MemberOperation {
  kind: 'add' | 'update' | 'remove';
  member: ConsoleMember;
  role: ConsoleRole;
}

const titles = { add: '添加后台成员', update: '调整后台角色', remove: '移除后台访问' };

/** What shall change, and then the proof that the operator herself wants it. */
export function MemberOperationDialogs({
  operation,
  onChange,
  onDone,
}: {
  operation: MemberOperation;
  onChange: (operation: MemberOperation | null) => void;
  onDone: () => void;
}) {
  const [isVerifying, setVerifying] = useState(false);
  const { kind, member, role } = operation;
  const { userId } = member;

  async function write(proofToken: string) {
    if (kind === 'remove') await removeConsoleMember(userId, proofToken);
    else await saveConsoleMember({ userId, role, proofToken, add: kind === 'add' });
    onDone();
  }

  if (isVerifying) {
    return (
      <PlatformReauthDialog
        action={`platform.members.${kind}`}
        target={String(userId)}
        onVerified={write}
        onClose={() => setVerifying(false)}
      />
    );
  }
  const close = () => onChange(null);
  return (
    <Dialog
      open
      title={titles[kind]}
      description={[member.displayName, contactOf(member)].filter(Boolean).join(' · ')}
      onClose={close}
      onSubmit={() => setVerifying(true)}
      cancellable
      footer={<Button type="submit">验证并确认</Button>}
    >
      {kind === 'remove' ? (
        '仅撤销此账号的后台权限，教学数据和账号保留。'
      ) : (
        <Field label="角色">
          <Select
            aria-label="成员角色"
            value={role}
            onChange={(event) => onChange({ ...operation, role: event.target.value as ConsoleRole })}
          >
            {CONSOLE_ROLES.map((value) => (
              <option key={value} value={value}>
                {CONSOLE_ROLE_LABELS[value]}
              </option>
            ))}
          </Select>
        </Field>
      )}
    </Dialog>
  );
}
