/*
 * Signs in with a phone number and a code in two steps: the small button asks for the code, the
 * form's submit sends both. Values, errors, the running call and the countdown live in the `login`
 * object, shared with the dialog; only the reference to the code field is kept here. Failures of
 * the two steps show apart, `codeStatus` under the code field and `status` under the submit
 * button. `mode` changes only texts here, as `useLogin` has its own for the requests.
 */
import { useRef } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { digitsOnly } from '#core/kit/form-validation.ts';
import { PhoneInput } from '#core/kit/PhoneInput.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import type { LoginMode } from './login-mode.ts';
import { StatusLine } from './StatusLine.tsx';
import type { Login } from './use-login.ts';

interface SmsFormProps {
  login: Login;
  mode: LoginMode;
  isEnabled: boolean;
}

/** Signs in, and in teaching mode registers whoever is new. */
export function SmsForm({ login, mode, isEnabled }: SmsFormProps) {
  const phone = login.field('phone');
  const smsCode = login.field('smsCode');
  const disabled = login.busy !== null || !isEnabled;
  const codeInput = useRef<HTMLInputElement>(null);

  async function requestCode() {
    const isOnItsWay = await login.requestCode();
    // Focusing works here because `login.requestCode` renders the fields as enabled before it
    // returns true. After a failed request `run` has already put the focus back where it was.
    if (isOnItsWay) codeInput.current?.focus();
  }

  return (
    <form
      noValidate
      className="grid gap-3"
      onSubmit={(event) => {
        event.preventDefault();
        // `submitSmsCode` checks for a running call, consent and valid input, but knows nothing of
        // `isEnabled`, so it is asked here.
        if (isEnabled) void login.submitSmsCode();
      }}
    >
      <Field label={<span className="sr-only">手机号 *</span>} error={phone.error}>
        <PhoneInput
          data-initial-focus
          placeholder="手机号"
          disabled={disabled}
          value={phone.value}
          onChange={phone.onChange}
          onBlur={phone.onBlur}
        />
      </Field>
      <Field label={<span className="sr-only">验证码 *</span>} error={smsCode.error}>
        <div className="relative">
          <TextInput
            ref={codeInput}
            name="code"
            inputMode="numeric"
            autoComplete="one-time-code"
            placeholder="验证码"
            className="pr-28"
            disabled={disabled}
            value={smsCode.value}
            onChange={(event) => smsCode.onChange(digitsOnly(event.target.value))}
            onBlur={smsCode.onBlur}
          />
          <Button
            variant="ghost"
            size="sm"
            className="absolute inset-y-1 right-1"
            disabled={disabled || login.secondsLeft > 0}
            loading={login.busy === 'code'}
            loadingText="发送中…"
            onClick={requestCode}
          >
            {login.secondsLeft > 0 ? `${login.secondsLeft}s 后重试` : '获取验证码'}
          </Button>
        </div>
      </Field>
      <StatusLine text={login.codeStatus} />
      <Button type="submit" size="lg" block disabled={disabled} loading={login.busy === 'login'} loadingText="正在登录">
        {mode === 'platform' ? '登录后台' : '登录/注册'}
      </Button>
      <StatusLine text={login.status} />
      {!isEnabled && (
        <p className="text-ink-3 text-note">
          {mode === 'platform'
            ? '后台短信登录暂不可用，请使用微信扫码登录。'
            : '短信验证码登录暂未启用，请使用微信扫码登录/注册。'}
        </p>
      )}
    </form>
  );
}
