/*
 * Draws the account and password fields and sends them through the `login` object of `useLogin`,
 * keeping no state of its own. Both fields take their value, error and handlers from
 * `login.field`, and submitting calls `login.submitPassword`, which may ask for consent first,
 * checks the input and then signs in. A failure comes back as `login.status` and is shown below
 * the button.
 */
import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { PasswordInput } from '#core/kit/PasswordInput.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { StatusLine } from './StatusLine.tsx';
import type { Login } from './use-login.ts';

export function PasswordForm({ login, isEnabled }: { login: Login; isEnabled: boolean }) {
  const identifier = login.field('identifier');
  const password = login.field('password');
  // Any running call locks the fields, also the sending of an SMS code; `run` gives the focus back
  // after a failure.
  const disabled = login.busy !== null || !isEnabled;
  return (
    <form
      noValidate
      className="grid gap-3"
      onSubmit={(event) => {
        event.preventDefault();
        // Called without an argument, so that `hasAccepted` falls back to the state of the
        // checkbox.
        void login.submitPassword();
      }}
    >
      <Field label={<span className="sr-only">账号</span>} error={identifier.error}>
        <TextInput
          data-initial-focus
          name="username"
          autoComplete="username"
          placeholder="手机号或邮箱"
          disabled={disabled}
          value={identifier.value}
          onChange={(event) => identifier.onChange(event.target.value)}
          onBlur={identifier.onBlur}
        />
      </Field>
      <Field label={<span className="sr-only">密码</span>} error={password.error}>
        <PasswordInput
          name="password"
          autoComplete="current-password"
          placeholder="密码"
          disabled={disabled}
          value={password.value}
          onChange={(event) => password.onChange(event.target.value)}
          onBlur={password.onBlur}
        />
      </Field>
      <a href="/forgot.html" className="justify-self-end text-primary text-small hover:text-primary-strong">
        忘记密码
      </a>
      <Button
        type="submit"
        size="lg"
        block
        disabled={!isEnabled}
        loading={login.busy === 'login'}
        loadingText="正在登录"
      >
        登录
      </Button>
      <StatusLine text={login.status} />
    </form>
  );
}
