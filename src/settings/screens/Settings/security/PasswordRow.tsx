/*
 * Sets a first password or changes an existing one, depending on what `status` says. The same
 * draft serves both cases; an account with a password is also asked for the current one. After a
 * success the draft is wiped and the parent reloads the status, which may turn the row from
 * setting to changing.
 */
import { useState } from 'react';
import { type AccountSecurityStatus, changePassword } from '#core/account/account-security.ts';
import { Button } from '#core/kit/Button.tsx';
import { PasswordInput } from '#core/kit/PasswordInput.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import { SignInForm, SignInRow } from './SignInRow.tsx';
import { useRowForm } from './use-row-form.ts';

/**
 * Counts characters as typed, spaces included; the placeholder of the new password names the same
 * number.
 */
const SHORTEST = 8;
/**
 * The empty draft, used at the start and after a success; its keys are also the names of the
 * inputs.
 */
const nothing = { current: '', next: '', again: '' };

export function PasswordRow({
  status,
  unread,
  onChanged,
}: {
  status: AccountSecurityStatus | null;
  unread: string;
  onChanged: () => void;
}) {
  const form = useRowForm();
  const [draft, setDraft] = useState(nothing);
  // False while the status is unknown, so the row then speaks of setting a password.
  const isSet = status?.passwordConfigured === true;
  const action = isSet ? '修改密码' : '设置密码';
  const disabled = form.isSaving || isDemoBuild;
  // Eight characters typed alike twice pass; seven, or two different entries, do not. The current
  // password isn't checked here, so a wrong or empty one is left for the request to refuse.
  const isReady = draft.next.length >= SHORTEST && draft.next === draft.again;

  function submit() {
    if (disabled || !isReady) return;
    void form.send(async () => {
      // Null tells the call that there is no current password to compare.
      await changePassword(isSet ? draft.current : null, draft.next);
      // Takes the passwords out of the state once they have been used; after a failure they stay
      // for correction.
      setDraft(nothing);
      onChanged();
      return `密码已${isSet ? '修改' : '设置'}，其他设备已退出登录。`;
    }, '密码修改失败，请稍后重试');
  }

  // Builds one input from its key in the draft. Focus goes to the first field shown: the current
  // password if there is one, otherwise the new one.
  const field = (name: keyof typeof nothing, placeholder: string) => (
    <PasswordInput
      name={name}
      autoFocus={name === (isSet ? 'current' : 'next')}
      autoComplete={name === 'current' ? 'current-password' : 'new-password'}
      aria-label={placeholder}
      placeholder={placeholder}
      readOnly={form.isSaving}
      disabled={isDemoBuild}
      value={draft[name]}
      onChange={({ target }) => setDraft({ ...draft, [name]: target.value })}
    />
  );

  return (
    <SignInRow
      label="登录密码"
      value={status ? (isSet ? '已设置' : '未设置') : unread}
      message={form.message}
      actions={
        <Button variant="secondary" size="sm" disabled={isDemoBuild} {...form.opener}>
          {action}
        </Button>
      }
    >
      {form.isOpen ? (
        <SignInForm
          onSubmit={submit}
          note={
            isSet ? null : '仅通过微信登录的账号请先绑定并验证邮箱，再设置密码；设置后即可用邮箱或手机号 + 密码登录。'
          }
        >
          <div className="grid max-w-80 gap-2">
            {isSet ? field('current', '当前密码') : null}
            {field('next', '新密码（至少 8 位）')}
            {field('again', '再次输入新密码')}
          </div>
          <Button type="submit" className="justify-self-start" loading={form.isSaving} disabled={disabled || !isReady}>
            {action}
          </Button>
        </SignInForm>
      ) : null}
    </SignInRow>
  );
}
