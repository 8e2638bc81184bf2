/*
 * Shows the sign-in email with its state and, when opened, a form that requests a verification
 * mail for a new address. Submitting does not change the address shown: by the form's own note it
 * takes effect through the link in the mail, so the row reports the server's message and asks for
 * no reload. Opening, saving and messages are handled by `useRowForm`.
 */
import { useState } from 'react';
import { type AccountSecurityStatus, startEmailBinding } from '#core/account/account-security.ts';
import { Button } from '#core/kit/Button.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import { useSession } from '#core/session/session.ts';
import { SignInForm, SignInRow } from './SignInRow.tsx';
import { useRowForm } from './use-row-form.ts';

export function EmailRow({ status, unread }: { status: AccountSecurityStatus | null; unread: string }) {
  const { session } = useSession();
  const form = useRowForm();
  const [email, setEmail] = useState('');
  // An internal address counts as unverified even when its flag is set, so the row then offers
  // binding instead of changing. It is also false while `status` is null, when the badge is left
  // out.
  const isVerified = status?.emailVerified === true && !status.emailIsInternal;

  function bind() {
    // Pressing Enter can submit the form as well, so the conditions that guard the button are
    // repeated here.
    if (form.isSaving || isDemoBuild || !email.trim()) return;
    void form.send(async () => {
      const message = await startEmailBinding(email.trim());
      // Emptied after the request has succeeded; on a failure the typed address stays for another
      // try.
      setEmail('');
      // The returned text is the server call's own message, handed to `send` to be shown.
      return message;
    }, '验证邮件发送失败，请稍后重试');
  }

  return (
    <SignInRow
      label="登录邮箱"
      value={status?.email || session?.email || (status ? '—' : unread)}
      badge={
        status && <StatusBadge tone={isVerified ? 'success' : 'muted'}>{isVerified ? '已验证' : '未验证'}</StatusBadge>
      }
      message={form.message}
      actions={
        <Button variant="secondary" size="sm" disabled={isDemoBuild} {...form.opener}>
          {isVerified ? '更换邮箱' : '绑定邮箱'}
        </Button>
      }
    >
      {form.isOpen ? (
        <SignInForm
          onSubmit={bind}
          note="验证邮件将在 20 分钟内有效；点击邮件中的链接后，新邮箱即可用于登录。若旧邮箱为真实邮箱，会同步收到更换提醒。"
        >
          <div className="flex flex-wrap gap-2">
            <TextInput
              autoFocus
              type="email"
              name="email"
              autoComplete="email"
              aria-label="新邮箱"
              placeholder="请输入新邮箱"
              readOnly={form.isSaving}
              disabled={isDemoBuild}
              value={email}
              onChange={({ target }) => setEmail(target.value)}
              className="flex-1 basis-52"
            />
            <Button type="submit" loading={form.isSaving} loadingText="发送中…" disabled={isDemoBuild || !email.trim()}>
              发送验证邮件
            </Button>
          </div>
        </SignInForm>
      ) : null}
    </SignInRow>
  );
}
