/*
 * Binds, replaces or removes the phone number used for signing in. Binding takes two requests from
 * the same form: one sends a code to the number and starts a countdown, the other confirms the
 * number with that code. Removing has its own saving state, because its button sits outside the
 * form and works while that is closed. After binding or removing, `clear` empties the inputs and
 * has the parent read the status again.
 */
import { useState } from 'react';
import {
  type AccountSecurityStatus,
  sendPhoneBindCode,
  unbindPhone,
  verifyPhoneBinding,
} from '#core/account/account-security.ts';
import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { digitsOnly } from '#core/kit/form-validation.ts';
import { PhoneInput } from '#core/kit/PhoneInput.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useCountdown } from '#core/login/use-countdown.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { SignInForm, SignInRow } from './SignInRow.tsx';
import { useRowForm } from './use-row-form.ts';

/** 138****0001; what is masked already, or no phone of here, stays as it is. */
function phoneText(phone: string | null | undefined): string {
  if (!phone) return '未绑定';
  // Exactly eleven digits are masked by keeping the first three and the last four. A number with a
  // country prefix or with spaces doesn't match and is returned unchanged.
  return /^\d{11}$/.test(phone) ? `${phone.slice(0, 3)}****${phone.slice(-4)}` : phone;
}

export function PhoneRow({
  status,
  unread,
  onChanged,
}: {
  status: AccountSecurityStatus | null;
  unread: string;
  onChanged: () => void;
}) {
  const form = useRowForm();
  const unbinding = useSaving();
  const [phone, setPhone] = useState('');
  const [code, setCode] = useState('');
  const { secondsLeft, start } = useCountdown();
  const isBound = status?.phoneBound === true;
  const disabled = form.isSaving || isDemoBuild;

  // Meant for the end of a successful change, as it also triggers the reload; a failed request
  // must not call it, or the typed values would be lost.
  function clear() {
    setPhone('');
    setCode('');
    onChanged();
  }

  function sendCode() {
    // The countdown is checked here as well as on the button, so no further code is requested
    // while seconds remain.
    if (disabled || !phone || secondsLeft > 0) return;
    // Sets its message by hand instead of returning one to `send`, as `bind` does; the form is
    // still needed for typing the code.
    void form.save(async () => {
      await sendPhoneBindCode(phone);
      form.setMessage('验证码已发送');
      // Starts after the request has succeeded, so a failed one can be repeated without waiting
      // out the 60 seconds.
      start(60);
    }, '验证码发送失败，请稍后重试');
  }

  function bind() {
    if (disabled || !phone || !code.trim()) return;
    void form.send(async () => {
      // Sends the number as it stands in the field now; editing it after the code was requested
      // does not clear the code.
      await verifyPhoneBinding(phone, code.trim());
      clear();
      return '手机号已绑定';
    }, '手机号绑定失败，请稍后重试');
  }

  function unbind() {
    if (unbinding.isSaving || isDemoBuild) return;
    // The row shows the form's message before this one, so an old text there would hide the
    // outcome of the removal.
    form.setMessage('');
    void unbinding.save(async () => {
      await unbindPhone();
      // `toggle` would open a closed form, hence the check.
      if (form.isOpen) form.toggle();
      clear();
      unbinding.setMessage('手机号已解除绑定');
    }, '手机号解除绑定失败，请稍后重试');
  }

  return (
    <SignInRow
      label="手机号"
      value={status ? phoneText(status.phone) : unread}
      message={form.message || unbinding.message}
      actions={
        <>
          <Button
            variant="secondary"
            size="sm"
            disabled={isDemoBuild}
            {...form.opener}
            onClick={() => {
              // This handler comes after the spread of `form.opener` and replaces its `onClick`,
              // so it must toggle the form itself. Clearing first keeps an old removal message
              // from staying beside the form.
              unbinding.setMessage('');
              form.toggle();
            }}
          >
            {isBound ? '更换手机号' : '绑定手机号'}
          </Button>
          {isBound ? (
            <Button variant="ghost" size="sm" disabled={isDemoBuild} loading={unbinding.isSaving} onClick={unbind}>
              解除绑定
            </Button>
          ) : null}
        </>
      }
    >
      {form.isOpen ? (
        <SignInForm
          onSubmit={bind}
          note="验证码 5 分钟内有效；确认后该手机号即可用于登录。已绑定其他账号的手机号无法重复绑定。"
        >
          <div className="grid items-start gap-3 sm:grid-cols-2">
            <Field label="手机号" required>
              <PhoneInput
                autoFocus
                placeholder="请输入手机号"
                readOnly={form.isSaving}
                disabled={isDemoBuild}
                value={phone}
                onChange={(digits) => setPhone(digits.slice(0, 11))}
              />
            </Field>
            <Field label="验证码" required>
              <div className="flex gap-2">
                <TextInput
                  name="code"
                  inputMode="numeric"
                  autoComplete="one-time-code"
                  placeholder="验证码"
                  readOnly={form.isSaving}
                  disabled={isDemoBuild}
                  value={code}
                  onChange={({ target }) => setCode(digitsOnly(target.value).slice(0, 6))}
                />
                <Button variant="secondary" disabled={disabled || !phone || secondsLeft > 0} onClick={sendCode}>
                  {secondsLeft > 0 ? `${secondsLeft}s` : '获取验证码'}
                </Button>
              </div>
            </Field>
          </div>
          <Button type="submit" className="justify-self-start" disabled={disabled || !phone || !code.trim()}>
            确认绑定
          </Button>
        </SignInForm>
      ) : null}
    </SignInRow>
  );
}
